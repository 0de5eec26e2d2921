#include "platform/dialog/mailbox.h"

#include <QCoreApplication>
#include <mutex>
#include <thread>

namespace platform {

struct Mailbox::State {
    const std::thread::id thread = std::this_thread::get_id();
    std::mutex lock;
    // Null once the owner has gone.
    std::unique_ptr<QObject> receiver = std::make_unique<QObject>();
};

void Mailbox::Post(std::function<void()> call) const {
    const std::scoped_lock hold(state_->lock);
    if (QObject* const receiver = state_->receiver.get())
        QMetaObject::invokeMethod(receiver, std::move(call), Qt::QueuedConnection);
}

bool Mailbox::IsOwnThread() const { return std::this_thread::get_id() == state_->thread; }

MailboxOwner::MailboxOwner() : mailbox_(std::make_shared<Mailbox::State>()) {}

MailboxOwner::~MailboxOwner() {
    // Ends outside the lock, and with it whatever the dropped calls hold.
    std::unique_ptr<QObject> receiver;
    const std::scoped_lock hold(mailbox_.state_->lock);
    receiver.swap(mailbox_.state_->receiver);
}

void MailboxOwner::Deliver() { QCoreApplication::sendPostedEvents(mailbox_.state_->receiver.get()); }

}  // namespace platform
