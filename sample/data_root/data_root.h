// The folder in which the sample's days are played: the data tree, the exchanges' files, and a working folder
// for each program with its settings and logs. Failures are thrown.
#pragma once

#include "platform/files.h"
#include "sample/day/listing.h"
#include "transcoder/base/ini_file.h"

namespace sample {

// In the root, the file that makes the folder the sample's.
constexpr char kMark[] = "sample_day";
constexpr char kTranscoderFolder[] = "L2MDX/";
constexpr char kTerminalFolder[] = "PROGRAM/RUKD/";

// While it lives, the root is the working folder, and no other run can have it.
class DataRoot {
public:
    // Makes the folder and adds the files that it lacks; those that are there stay as their user has changed
    // them. Refuses a folder that holds files of another origin.
    DataRoot(const std::string& folder, const Listing& listing);

    // The weekday behind the last one taken here; the first is today, or the Monday after a weekend.
    // YYYYMMDD.
    int TakeNextDate();

private:
    // Holds the last date taken.
    platform::File mark_;
};

// In "l2mdx.ini", in the root that is the working folder.
void SetTranscoderSetting(const char* key, int value, const char* section = transcoder::kMainSection);

}  // namespace sample
