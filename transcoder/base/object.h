// The root of the library's registered classes and the records that describe them at run time. The list of
// all records is a constant table in object.cpp.
#pragma once

#include <cstdint>
#include <new>
#include <span>

namespace transcoder {

struct MRuntimeClass;

// A registered class declares kClassName and BaseClass and returns &kRuntimeClass<itself> from
// GetRuntimeClass.
class MObject {
public:
    static constexpr const char* kClassName = "MObject";

    virtual ~MObject() = default;
    virtual const MRuntimeClass* GetRuntimeClass() const;
};

struct MRuntimeClass {
    const char* name;
    uint32_t size;
    // A new object, or null when memory runs out. The caller owns it.
    MObject* (*factory)();
    // Null for MObject.
    const MRuntimeClass* base;
};

template <class Class>
MObject* NewObject() {
    return new (std::nothrow) Class;
}

template <class Class>
inline constexpr MRuntimeClass kRuntimeClass{Class::kClassName, sizeof(Class), &NewObject<Class>,
                                             &kRuntimeClass<typename Class::BaseClass>};
template <>
inline constexpr MRuntimeClass kRuntimeClass<MObject>{MObject::kClassName, sizeof(MObject),
                                                      &NewObject<MObject>, nullptr};

inline const MRuntimeClass* MObject::GetRuntimeClass() const { return &kRuntimeClass<MObject>; }

std::span<const MRuntimeClass* const> RuntimeClasses();

}  // namespace transcoder
