#include "platform/dialog/test_operator.h"

#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QTabWidget>
#include <QWheelEvent>
#include <QWindow>
#include <utility>

#include "platform/dialog/qt_parts.h"

namespace platform {

class TestOperator::BoxWatch : public QObject {
public:
    explicit BoxWatch(TestOperator& person) : person_(person) { qApp->installEventFilter(this); }

    std::vector<std::string> boxes;

private:
    bool eventFilter(QObject* watched, QEvent* event) override {
        auto* const box = event->type() == QEvent::Show ? qobject_cast<QMessageBox*>(watched) : nullptr;
        if (!box) return false;
        boxes.push_back(FromQt(box->windowTitle()) + ": " + FromQt(box->text()));
        QTimer::singleShot(0, box, [this, box] { Reply(*box); });
        return false;
    }

    void Reply(QMessageBox& box) {
        if (person_.beforeAnswer) person_.beforeAnswer();
        if (person_.answer == Answer::kNone) return;
        const auto unwanted = person_.answer == Answer::kYes ? QMessageBox::NoRole : QMessageBox::YesRole;
        for (QAbstractButton* const button : box.buttons())
            if (box.buttonRole(button) != unwanted) return button->click();
    }

    TestOperator& person_;
};

TestOperator::TestOperator() : watch_(std::make_unique<BoxWatch>(*this)) {
    application.parts_->isAttended = true;
}

TestOperator::~TestOperator() = default;

void TestOperator::Click(Dialog& dialog, int number) { dialog.frame_->Get<QAbstractButton>(number).click(); }

void TestOperator::Type(Dialog& dialog, int number, std::string_view text) {
    auto& edit = dialog.frame_->Get<QLineEdit>(number);
    if (!edit.isEnabled() || edit.isReadOnly()) return;
    edit.setFocus();
    edit.selectAll();
    edit.insert(ToQt(text));
}

void TestOperator::Select(Dialog& dialog, int number, int index) {
    if (!dialog.IsEnabled(number)) return;
    if (auto* const tabs = dialog.frame_->Find<QTabWidget>(number)) return tabs->setCurrentIndex(index);
    dialog.frame_->Get<QComboBox>(number).setCurrentIndex(index);
}

void TestOperator::TurnWheel(Dialog& dialog, int number) {
    QWheelEvent event({}, {}, {}, {0, -120}, Qt::NoButton, Qt::NoModifier, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&dialog.frame_->Get<QWidget>(number), &event);
}

void TestOperator::Press(Dialog& window, Key key) {
    static constexpr Qt::Key kKeys[] = {Qt::Key_Return, Qt::Key_Escape, Qt::Key_F4};
    window.frame_->activateWindow();
    Settle();
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, kKeys[static_cast<int>(key)], Qt::NoModifier);
        QApplication::sendEvent(window.frame_->windowHandle(), &event);
    }
}

void TestOperator::ClickCloseBox(Dialog& window) {
    window.frame_->close();
    Settle();
}

int TestOperator::Tick(Dialog& dialog, int timer) {
    const QTimer& running = dialog.frame_->GetTimer(timer);
    if (!running.isActive()) return 0;
    dialog.OnTimer(timer);
    return running.interval();
}

// The second round answers a notice that the first has shown.
void TestOperator::Settle() {
    QApplication::processEvents();
    QApplication::processEvents();
}

Rect TestOperator::GetPlace(const Dialog& window) const {
    const QRect place = window.frame_->frameGeometry();
    return {place.left(), place.top(), place.width(), place.height()};
}

Colour TestOperator::GetTextColour(const Dialog& dialog, int number) const {
    return dialog.frame_->Get(number).palette().color(QPalette::Text).rgb() & RGB_MASK;
}

std::vector<std::string> TestOperator::TakeBoxes() { return std::exchange(watch_->boxes, {}); }

}  // namespace platform
