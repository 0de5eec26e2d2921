#include "platform/child_process.h"

#include <gmock/gmock.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "platform/test_program.h"

namespace platform {
namespace {

Launch Shell(const char* line) { return {{"/bin/sh", "-c", line}, {}}; }

TEST(ChildProcess, RunsInItsFolderWithItsEnvironmentAndAddsToItsOutput) {
    const TestFolder folder;
    PutFile("work/file", "here");
    PutFile("output", "before ");
    setenv("KEPT", "kept", 1);
    setenv("KEPT_NOT", "taken", 1);
    ChildProcess child;
    ASSERT_EQ(child.Start({{"/bin/sh", "-c", "cat - file; echo \" $KEPT$KEPT_NOT\" >&2; exit 3"},
                           EnvironmentWithout({"KEPT_NOT", "KEP"}),
                           "WORK",
                           "output"}),
              kSuccess);
    EXPECT_EQ(child.WaitForEnd(30'000), 3);
    EXPECT_EQ(ReadWhole("output"), "before here kept\n");
}

TEST(ChildProcess, TellsWhyItDoesNotStart) {
    const TestFolder folder;
    PutFile("text", "");
    EXPECT_EQ(ChildProcess().Start({{"missing"}, {}}), kNotFound);
    EXPECT_EQ(ChildProcess().Start({{"text"}, {}}), kAccessDenied);
    EXPECT_EQ(ChildProcess().Start({{"/bin/true"}, {}, "missing"}), kNotFound);
}

TEST(ChildProcess, StandsApartFromTheConsoleAndEndsBySignal) {
    ChildProcess child;
    EXPECT_EQ(child.WaitForEnd(kForever), std::nullopt);
    ASSERT_EQ(child.Start(Shell("exec sleep 100")), kSuccess);
    EXPECT_NE(getpgid(child.GetId()), getpgrp());
    EXPECT_EQ(child.WaitForEnd(20), std::nullopt);
    child.Signal(SIGTERM);
    EXPECT_EQ(child.WaitForEnd(kForever), -SIGTERM);
    EXPECT_EQ(child.WaitForEnd(0), -SIGTERM);
}

TEST(ChildProcess, IsAskedToEndWhenItsStarterDies) {
    const TestFolder folder;
    ChildProcess child;
    Thread starter;
    starter.Start("starter", [&] {
        child.Start(Shell("trap 'exit 7' TERM; touch ready; while :; do sleep 0.05; done"));
        Await([] { return Exists("ready"); });
    });
    starter.WaitForEnd(kForever);
    EXPECT_EQ(child.WaitForEnd(30'000), 7);
}

}  // namespace
}  // namespace platform
