#include "platform/errors.h"

#include <cstring>

namespace platform {

Result LastError() { return SystemError(errno); }

std::string ErrorText(Result error) {
    const char* text = strerrordesc_np(error & 0x7FFFFFFF);
    return text ? text : "";
}

}  // namespace platform
