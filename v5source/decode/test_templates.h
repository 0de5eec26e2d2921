// For tests: templates from the text of their file.
#pragma once

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "v5source/decode/template_reader.h"

namespace v5 {

struct TestTemplates {
    TestTemplates() {
        options.isStep = true;
        options.templateFile = "./templates.xml";
    }

    engine::Result Load(std::string_view text) {
        // Written first, because the reader takes its templates from the file at this path.
        platform::PutFile(options.templateFile, text);
        return reader.Load(options, host);
    }

    const platform::TestFolder folder;
    driverdata::TestHost testHost;
    // Built from the block of testHost, so it has to be declared after it.
    const driverdata::DriverHost host{common::kShenzhenL1Market, testHost.Block()};
    MOptionIO options;
    TemplateReader reader;
};

}  // namespace v5
