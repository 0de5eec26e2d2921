// What the terminal shows of itself: its banner, logo, version and what is new in it.
#pragma once

#include <functional>
#include <string>

namespace terminal {

struct Terminal;

constexpr int kMajorVersion = 4;
constexpr int kMinorVersion = 82;
constexpr int kBuildNumber = 6626;

// For the console.
std::string ConsoleBanner();
void ShowSplashScreen(Terminal& terminal);
void DrawVersionTag(Terminal& terminal);
// On the console and, for some seconds or until a key, on the screen. Nothing when the start found none.
void TellDamagedFiles(Terminal& terminal);

// Shows a text file on the work area.
using ArticleViewer = std::function<void(const std::string& path)>;
// Once for each user and version; never without a viewer.
void ShowNewFeatures(Terminal& terminal, const ArticleViewer& viewer);

}  // namespace terminal
