// GBK text. A character is one byte, or a lead byte of 81h to FEh with a second byte of 40h to FEh, which can
// be a backslash or a letter: whoever cuts, trims, splits or compares without case steps over whole
// characters, with these functions.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"

namespace common {

constexpr std::string_view kBlanks = " \t\r\n";

// Bytes of the character at the start of the text: 1 or 2, 0 for an empty text. Half a character counts as 1.
size_t CharLength(std::string_view text);

// Position of the first or last character that is one of the (ASCII) set; npos when there is none.
size_t FindAnyOf(std::string_view text, std::string_view set, size_t from = 0);
size_t FindLastAnyOf(std::string_view text, std::string_view set);

std::string_view TrimLeft(std::string_view text, std::string_view blanks = kBlanks);
std::string_view TrimRight(std::string_view text, std::string_view blanks = kBlanks);
std::string_view Trim(std::string_view text, std::string_view blanks = kBlanks);

// All pieces between the (ASCII) separators, empty ones too; at least one.
std::vector<std::string_view> Split(std::string_view text, char separator);
// The lines of a text file without their LF or CR LF, which the last one may lack.
std::vector<std::string_view> SplitLines(std::string_view text);

// The longest start of the text that holds whole characters only and at most so many bytes.
std::string_view Cut(std::string_view text, size_t bytes);

// Only the ASCII letters change or count as equal.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
bool EqualNoCase(std::string_view a, std::string_view b);
// Below 0, 0 or above 0: the order of the lower-case texts, byte by byte.
int CompareNoCase(std::string_view a, std::string_view b);

// Unicode for the screen, the console and the file system, and back. Characters beyond GBK keep their GB18030
// form, so that every valid text survives both ways; bytes that are no text come back as they were.
std::string ToUtf8(std::string_view gbk);
std::string FromUtf8(std::string_view utf8);

std::string Format(const char* format, ...) __attribute__((format(printf, 1, 2)));
std::string FormatList(const char* format, va_list arguments) __attribute__((format(printf, 1, 0)));
// Two upper-case digits a byte.
std::string ToHex(Bytes bytes);

// The number at the text's start by the C rules, whatever the machine's locale: leading blanks, a sign,
// digits; 0 without digits; the nearest limit for a number out of range.
int ParseInt(std::string_view text);
double ParseDouble(std::string_view text);

// Wildcards: '*' stands for any run of characters, '?' for exactly one byte.
bool MatchPattern(std::string_view text, std::string_view pattern, bool caseSensitive);
// Position of the first match at or after start, npos when there is none. Only '?' is a wildcard here.
size_t FindPattern(std::string_view text, std::string_view pattern, size_t start = 0);

}  // namespace common
