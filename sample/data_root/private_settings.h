// Settings files of a played root that hold secrets. Each root has its own ones. Failures are thrown.
#pragma once

#include <array>
#include <string>
#include <vector>

namespace sample {

// Its section, key and value.
using PrivateSetting = std::array<std::string, 3>;

// Leaves all else in the file as it is. The file becomes its owner's alone.
void WritePrivateSettings(const std::string& path, const std::vector<PrivateSetting>& settings);

// 16 hexadecimal digits.
std::string MakeSecret();

}  // namespace sample
