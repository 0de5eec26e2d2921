// The list of the user's price alarms. Guests have none.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/core/paged_list.h"
#include "terminal/info/alarms/alarm_editor.h"
#include "terminal/info/alarms/delete_question.h"

namespace terminal {

class AlarmList : public Page {
public:
    explicit AlarmList(Terminal& terminal);

    void Enter(Entry entry) override;
    // All but the keys for the way back, the help and the picture.
    bool TakeKey(Key key, std::string_view typed) override;
    void Draw(Due due) override;

private:
    const std::vector<common::AlarmCondition>& Conditions() const;
    // With the one that is being added.
    int RowCount() const;
    void MoveToLast();
    void StepRow(Step step);
    void StepPage(Step step);

    void DrawTitle();
    void DrawRefusal();
    void DrawList();
    void DrawFrame();
    void DrawAlarmRow(int row, const common::AlarmCondition& condition);

    Terminal& terminal_;
    PagedList cursor_;
    AlarmEditor editor_;
    DeleteQuestion question_;
};

}  // namespace terminal
