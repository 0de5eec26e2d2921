// What the sources of this folder share. Not for others: it is the one header that shows Qt.
#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QSocketNotifier>
#include <QTimer>
#include <QWidget>
#include <atomic>
#include <map>
#include <stdexcept>

#include "common/text.h"
#include "platform/dialog/application.h"
#include "platform/dialog/dialog.h"
#include "platform/end_signals.h"
#include "platform/notices.h"

namespace platform {

inline QString ToQt(std::string_view text) { return QString::fromStdString(common::ToUtf8(text)); }
inline std::string FromQt(const QString& text) { return common::FromUtf8(text.toStdString()); }
inline QFont FontOf(const char* family) { return QFont({ToQt(family), ToQt("WenQuanYi Zen Hei")}); }

class Dialog::Frame : public QWidget {
public:
    Frame(Dialog& dialog, const Form& form, QWidget* owner);

    // Null for a control of another kind.
    template <class Widget>
    Widget* Find(int number) const {
        return qobject_cast<Widget*>(controls_.at(number));
    }
    template <class Widget = QWidget>
    Widget& Get(int number) const {
        if (Widget* const widget = Find<Widget>(number)) return *widget;
        throw std::invalid_argument("control of the wrong kind: " + std::to_string(number));
    }
    // Made when it is first asked for.
    QTimer& GetTimer(int timer);
    void ShowAsWindow(Qt::WindowModality modality);

private:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

    QRect InPixels(const Rect& rect) const;
    void Add(const Control& control);
    QWidget* Make(const Control& control);
    void AddCaption(const QString& caption, const QRect& control);

    Dialog& dialog_;
    std::map<int, QWidget*> controls_;
    std::map<int, QTimer> timers_;
    QAbstractButton* defaultButton_ = nullptr;
};

struct Application::Parts : QObject, Notices {
    Parts(std::string_view name, Display display);

    void Beep(int frequency, int millis) override;
    void ShowMessage(std::string_view title, std::string_view text) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    // First, so that no signal is lost while Qt starts.
    EndSignals endSignals;
    // Qt keeps these; it never sees the program's own.
    std::vector<std::string> arguments;
    std::vector<char*> argumentPointers;
    int argumentCount = 0;
    std::unique_ptr<QApplication> qt;
    std::unique_ptr<QSocketNotifier> signalWatch;
    std::unique_ptr<MailboxOwner> mail;
    std::unique_ptr<QMessageBox> notice;

    std::map<int, std::function<void()>> keyUpCalls;
    bool hasQuit = false;
    // Somebody may see a box.
    std::atomic<bool> isAttended = false;
    // No more than one of each waits or is shown, however often the threads call.
    std::atomic<bool> hasBeep = false;
    std::atomic<bool> hasNotice = false;
};

}  // namespace platform
