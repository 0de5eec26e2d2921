#include "platform/disk_answers.h"

namespace platform {
namespace {

thread_local std::atomic<uint32_t>* answers = nullptr;

}  // namespace

void CountDiskAnswers(std::atomic<uint32_t>* count) { answers = count; }

void NoteAnswer(Result result) {
    if (answers && IsAnswer(result)) ++*answers;
}

}  // namespace platform
