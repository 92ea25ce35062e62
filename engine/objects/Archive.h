#pragma once

#include "engine/objects/Object.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine
{

// What walks over the fields of objects and records: a file being read or written, or a copy whose references have to
// follow it. Each visit hands over a value that the archive reads or replaces.
class Archive
{
public:
    virtual ~Archive() = default;

    // Whether values come from the archive.
    virtual bool IsReading() const = 0;

    virtual void Value(bool& value) = 0;
    virtual void Value(std::int64_t& value) = 0;
    virtual void Value(float& value) = 0;
    virtual void Value(double& value) = 0;
    virtual void Value(std::string& value) = 0;
    virtual void Value(Ref<Object>& value, const Type& type) = 0;

    // Hands over a list's size and gives the size that it shall have. Each item stands between BeginItem and EndItem.
    virtual std::size_t ListSize(std::size_t size) = 0;
    virtual void BeginItem(std::size_t index) = 0;
    virtual void EndItem() = 0;

    // False when the archive has nothing for the field, which then keeps its value.
    virtual bool BeginField(std::string_view name) = 0;
    virtual void EndField() = 0;

    // Raises an error that names the place.
    [[noreturn]] virtual void Fail(std::string_view reason) const = 0;
};

} // namespace Engine
