// The way from any thread to a dialog. It may be copied and kept for longer than dialog and application live.
#pragma once

#include <functional>
#include <memory>

namespace platform {

class Mailbox {
public:
    // The window's thread makes the calls in their order, from its event loop; none once the dialog has gone.
    // Never waits for it.
    void Post(std::function<void()> call) const;
    // Whether the caller is the window's thread.
    bool IsOwnThread() const;

private:
    friend class MailboxOwner;
    struct State;
    explicit Mailbox(std::shared_ptr<State> state) : state_(std::move(state)) {}

    std::shared_ptr<State> state_;
};

// The receiving end, for the window's thread.
class MailboxOwner {
public:
    MailboxOwner();
    // Drops the calls that still wait.
    ~MailboxOwner();
    MailboxOwner(const MailboxOwner&) = delete;
    MailboxOwner& operator=(const MailboxOwner&) = delete;

    const Mailbox& GetMailbox() const { return mailbox_; }
    // Makes the waiting calls now.
    void Deliver();

private:
    const Mailbox mailbox_;
};

}  // namespace platform
