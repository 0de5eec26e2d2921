// The living objects of a class, the newest first; any thread may use it. A list needs no construction at run
// time and no destruction, so that static objects may enter and leave it in any order.
#pragma once

#include <mutex>

namespace engine {

template <class Object>
class ObjectList {
public:
    // An object's place in the list. As its last member, it shows the object only while that is whole.
    class Entry {
    public:
        Entry(ObjectList& list, Object& object) : list_(list), object_(object) {
            std::lock_guard lock(list_.mutex_);
            next_ = list_.first_;
            if (next_) next_->previous_ = this;
            list_.first_ = this;
        }
        ~Entry() {
            std::lock_guard lock(list_.mutex_);
            (previous_ ? previous_->next_ : list_.first_) = next_;
            if (next_) next_->previous_ = previous_;
        }
        Entry(const Entry&) = delete;
        Entry& operator=(const Entry&) = delete;

    private:
        friend ObjectList;

        ObjectList& list_;
        Object& object_;
        Entry* next_ = nullptr;
        Entry* previous_ = nullptr;
    };

    // Under the list's lock: the visit must not make or destroy an object of the list.
    template <class Visit>
    void ForEach(Visit visit) {
        std::lock_guard lock(mutex_);
        for (Entry* entry = first_; entry; entry = entry->next_) visit(entry->object_);
    }

private:
    std::mutex mutex_;
    Entry* first_ = nullptr;
};

}  // namespace engine
