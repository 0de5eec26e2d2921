// The switches of L2MDX, in any letter case: /IALL, /ISHA, /ISZN and /IHK force the full initialisation of
// all markets or of one, /TEST sets the test mode. A switch reaches from a slash to the next blank or the end
// of its argument; all else is passed over, and told.
#pragma once

#include <span>

#include "transcoder/app/engine/start_options.h"

namespace transcoder {

// The arguments without the program's own path, whose slashes are no switches.
StartOptions ParseCommandLine(std::span<const char* const> arguments);

// For "--help" and its like, which start nothing.
bool WantsHelp(std::span<const char* const> arguments);
constexpr const char* kUsage =
    "用法: L2MDX [/ISHA] [/ISZN] [/IHK] [/IALL] [/TEST]\n"
    "\n"
    "在当前文件夹中运行: 配置在 l2mdx.ini、zvdrv.ini 和 cfg 里, 日志在 log 里。\n"
    "\n"
    "  /ISHA  /ISZN  /IHK  /IALL   重新生成上海、深圳、香港或所有市场当天的文件\n"
    "  /TEST                       测试: 每天都开市, 收盘不写历史\n";

}  // namespace transcoder
