#include "platform/dialog/application.h"

#include <QKeyEvent>
#include <QPainter>
#include <QPushButton>
#include <clocale>

#include "platform/dialog/qt_parts.h"
#include "platform/report.h"

namespace platform {
namespace {

constexpr const char* kOffscreen = "offscreen";
constexpr int kFontPoints = 9;

Application* current = nullptr;

// Qt takes the first one that starts.
std::string PlatformsFor(Application::Display display) {
    const bool mayHaveOne = display != Application::Display::kNone && !qEnvironmentVariableIsEmpty("DISPLAY");
    return std::string(mayHaveOne ? "xcb;" : "") + kOffscreen;
}

void ReportQtMessage(QtMsgType type, const QMessageLogContext&, const QString& text) {
    // A service without a display would hear these at every start.
    const bool isUsual =
        text.startsWith(u"This plugin does not support") || text.contains(u"XDG_RUNTIME_DIR not set");
    if (type == QtDebugMsg || isUsual) return;
    Report(type == QtFatalMsg ? Severity::kError : Severity::kWarning, "Qt: " + FromQt(text));
}

void ReportUnseen(Severity severity, std::string_view title, std::string_view text) {
    Report(severity, std::string(title) + ": " + std::string(text));
}

// Without buttons.
std::unique_ptr<QMessageBox> MakeBox(QMessageBox::Icon icon, std::string_view title, std::string_view text,
                                     QWidget* owner) {
    auto box = std::make_unique<QMessageBox>(icon, ToQt(title), QString(), QMessageBox::NoButton, owner);
    box->setTextFormat(Qt::PlainText);
    box->setText(ToQt(text));
    return box;
}

std::unique_ptr<QMessageBox> MakeMessageBox(std::string_view title, std::string_view text, QWidget* owner) {
    auto box = MakeBox(QMessageBox::Warning, title, text, owner);
    box->addButton(ToQt("确定"), QMessageBox::AcceptRole);
    return box;
}

}  // namespace

Application::Parts::Parts(std::string_view name, Display display)
    : arguments{common::ToUtf8(name), "-platform", PlatformsFor(display), "-style", "fusion"} {
    for (std::string& argument : arguments) argumentPointers.push_back(argument.data());
    argumentCount = static_cast<int>(arguments.size());
    argumentPointers.push_back(nullptr);
    qInstallMessageHandler(ReportQtMessage);
    QApplication::setDesktopSettingsAware(false);
    qt = std::make_unique<QApplication>(argumentCount, argumentPointers.data());
    // Qt has taken the user's locale, but files and logs hold numbers.
    std::setlocale(LC_NUMERIC, "C");

    QFont font = FontOf("宋体");
    font.setPointSize(kFontPoints);
    QApplication::setFont(font);
    QApplication::setQuitOnLastWindowClosed(false);
    qt->installEventFilter(this);
    signalWatch = std::make_unique<QSocketNotifier>(endSignals.Handle(), QSocketNotifier::Read);
    mail = std::make_unique<MailboxOwner>();
    isAttended = QApplication::platformName() != ToQt(kOffscreen);
}

// The display's bell has its own pitch and length.
void Application::Parts::Beep(int, int) {
    if (!isAttended || hasBeep.exchange(true)) return;
    mail->GetMailbox().Post([this] {
        hasBeep = false;
        QApplication::beep();
    });
}

void Application::Parts::ShowMessage(std::string_view title, std::string_view text) {
    if (!isAttended || hasNotice.exchange(true)) return ReportUnseen(Severity::kError, title, text);
    mail->GetMailbox().Post([this, title = std::string(title), text = std::string(text)] {
        if (!isAttended) return ReportUnseen(Severity::kError, title, text);
        // With no loop of its own, which would hold up a start-up that nobody watches.
        notice = MakeMessageBox(title, text, nullptr);
        connect(notice.get(), &QDialog::finished, [this] { hasNotice = false; });
        notice->setModal(false);
        notice->show();
    });
}

// A key comes once to its window, and then to one control after the other.
bool Application::Parts::eventFilter(QObject* watched, QEvent* event) {
    const bool isUp = event->type() == QEvent::KeyRelease;
    if ((!isUp && event->type() != QEvent::KeyPress) || !watched->isWindowType()) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    const auto found = keyUpCalls.find(key.key() - Qt::Key_F1 + 1);
    if (found == keyUpCalls.end() || !found->second || key.modifiers().testFlag(Qt::AltModifier))
        return false;
    if (isUp && !key.isAutoRepeat()) found->second();
    return true;
}

Application::Application(std::string_view name, Display display)
    : parts_(std::make_unique<Parts>(name, display)) {
    QObject::connect(parts_->signalWatch.get(), &QSocketNotifier::activated, [this] { Quit(); });
    current = this;
    SetNotices(parts_.get());
}

Application::~Application() {
    SetNotices(nullptr);
    // A message that is still open or waits is reported.
    if (const QMessageBox* const box = parts_->notice.get(); box && box->isVisible())
        ReportUnseen(Severity::kError, FromQt(box->windowTitle()), FromQt(box->text()));
    parts_->isAttended = false;
    parts_->mail->Deliver();
    current = nullptr;
}

Application& Application::Current() {
    if (!current) throw std::logic_error("no application");
    return *current;
}

void Application::Run() {
    if (!parts_->hasQuit) QApplication::exec();
}

void Application::Quit() {
    parts_->hasQuit = true;
    parts_->isAttended = false;
    parts_->signalWatch->setEnabled(false);
    // Ends the loops of open boxes too.
    QApplication::exit();
}

void Application::SetIcon(std::span<const IconPatch> patches) {
    QPixmap picture(kIconSize, kIconSize);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    for (const auto& [rect, colour] : patches)
        painter.fillRect(rect.left, rect.top, rect.width, rect.height, QColor(colour));
    painter.end();
    QApplication::setWindowIcon(picture);
}

void Application::WatchKeyUp(int functionKey, std::function<void()> call) {
    parts_->keyUpCalls[functionKey] = std::move(call);
}

void ShowMessageBox(std::string_view title, std::string_view text, int millis) {
    const auto box = MakeMessageBox(title, text, QApplication::activeWindow());
    const bool closesItself = millis != kForever;
    if (closesItself) {
        ReportUnseen(Severity::kError, title, text);
        QTimer::singleShot(millis, box.get(), &QDialog::reject);
    }
    if (Application::Current().parts_->isAttended) box->exec();
    if (!closesItself && !box->clickedButton()) ReportUnseen(Severity::kError, title, text);
}

bool AskYesNo(std::string_view title, std::string_view text) {
    const std::atomic<bool>& isAttended = Application::Current().parts_->isAttended;
    if (isAttended) {
        const auto box = MakeBox(QMessageBox::Question, title, text, QApplication::activeWindow());
        const QPushButton* const yes = box->addButton(ToQt("是(&Y)"), QMessageBox::YesRole);
        box->setDefaultButton(box->addButton(ToQt("否(&N)"), QMessageBox::NoRole));
        box->exec();
        if (isAttended) return box->clickedButton() == yes;
    }
    ReportUnseen(Severity::kWarning, title, std::string(text) + " 无人应答,视为“否”");
    return false;
}

}  // namespace platform
