#include "transcoder/base/object.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>

namespace transcoder {
namespace {

TEST(Object, RegisteredClassesMakeObjectsOfTheirOwn) {
    const auto classes = RuntimeClasses();
    for (const MRuntimeClass* runtimeClass : classes) {
        const std::unique_ptr<MObject> object(runtimeClass->factory());
        EXPECT_EQ(object->GetRuntimeClass(), runtimeClass) << runtimeClass->name;
        EXPECT_GE(runtimeClass->size, sizeof(MObject)) << runtimeClass->name;
        const bool isRoot = runtimeClass == &kRuntimeClass<MObject>;
        EXPECT_EQ(std::ranges::count(classes, runtimeClass->base), isRoot ? 0 : 1) << runtimeClass->name;
    }
}

}  // namespace
}  // namespace transcoder
