// What the terminal shows of itself: its banner, logo, version and what is new in it.
#pragma once

#include <functional>
#include <string>
#include <vector>

namespace terminal {

struct Terminal;

constexpr int kMajorVersion = 4;
constexpr int kMinorVersion = 82;
constexpr int kBuildNumber = 6626;

// For the console.
std::string ConsoleBanner();
void ShowSplashScreen(Terminal& terminal);
void DrawVersionTag(Terminal& terminal);
// On the console and, for some seconds or until a key, on the screen: these and the fonts'. Nothing without
// any.
void TellDamagedFiles(Terminal& terminal, std::vector<std::string> files);

// Shows a text file on the work area.
using ArticleViewer = std::function<void(const std::string& path)>;
// Once for each user and version; never without a viewer.
void ShowNewFeatures(Terminal& terminal, const ArticleViewer& viewer);

}  // namespace terminal
