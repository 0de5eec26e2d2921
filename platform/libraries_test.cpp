#include "platform/libraries.h"

#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/test_folder.h"
#include "platform/test_reports.h"

namespace platform {
namespace {

int Next(const Library& library) { return reinterpret_cast<int (*)()>(library.Find("Next"))(); }

TEST(Library, KeepsEqualSymbolsApart) {
    Library first;
    Library second;
    ASSERT_EQ(first.Load(ProgramFolder() + "Counter_100.DLL"), kSuccess);
    ASSERT_EQ(second.Load(ProgramFolder() + "counter_200.so"), kSuccess);
    EXPECT_EQ(Next(first), 101);
    EXPECT_EQ(Next(second), 201);
    EXPECT_EQ(Next(first), 102);
    EXPECT_EQ(first.Find("Missing"), nullptr);

    first.Unload();
    EXPECT_FALSE(first.IsLoaded());
    EXPECT_EQ(first.Find("Next"), nullptr);
    EXPECT_EQ(Next(second), 202);
}

TEST(Library, LooksForABareNameInTheWorkingFolderThenInTheProgramFolder) {
    const TestFolder folder;
    Library library;
    EXPECT_EQ(library.Load("counter_100.dll"), kSuccess);
    EXPECT_EQ(library.Load("./counter_100.dll"), kNotFound);
    EXPECT_FALSE(library.IsLoaded());

    ASSERT_EQ(CopyFile(ProgramFolder() + "counter_200.so", "counter_100.so", false), kSuccess);
    EXPECT_EQ(library.Load("counter_100.dll"), kSuccess);
    EXPECT_EQ(Next(library), 201);
}

TEST(Library, StaysWithAllItHasWhenItIsKept) {
    const TestFolder folder;
    ASSERT_EQ(CopyFile(ProgramFolder() + "counter_100.so", "kept.so", false), kSuccess);
    for (const int next : {101, 102}) {
        Library library;
        ASSERT_EQ(library.Load("kept.so"), kSuccess);
        EXPECT_EQ(Next(library), next);
        KeepLoaded(library.Address());
    }
}

TEST(Library, ReportsWhyAFileCannotBeLoaded) {
    const TestFolder folder;
    ASSERT_EQ(ReplaceFile("text.so", "no library"), kSuccess);
    TestReports reports;
    Library library;
    EXPECT_TRUE(Failed(library.Load("text.so")));
    EXPECT_NE(reports.Take().find("text.so"), std::string::npos);
}

}  // namespace
}  // namespace platform
