// The version of the transcoder.
#pragma once

namespace transcoder {

constexpr int kMajorVersion = 2;
constexpr int kMinorVersion = 1;
constexpr int kBuildNumber = 636;
constexpr int kPatchNumber = 14;

}  // namespace transcoder
