#pragma once

#include "engine/objects/Object.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Engine
{

// What walks over the fields of objects and records: a file being read or written, or a copy whose references have to
// follow it. Each visit hands over a value that the archive reads or replaces.
//
// A record names each of its fields once, for both directions, in a .cpp file that includes Values.h:
//
//     void ChestDefinition::Visit(Archive& archive)
//     {
//         archive.Require("ID", m_chestID);
//         archive.Field("purchase_cost", m_price);
//     }
//
// Classes that data names by their type describe themselves; see Type.h.
class Archive
{
public:
    virtual ~Archive() = default;

    // A field that may be left out, and keeps its value then. False in that case.
    template<class T>
    bool Field(std::string_view name, T& value)
    {
        if (!BeginField(name))
            return false;
        VisitValue(*this, value);
        return EndField();
    }

    // A field that has to be there.
    template<class T>
    void Require(std::string_view name, T& value)
    {
        if (!Field(name, value))
            Fail(std::string(name) + ": the field is missing, or of another kind");
    }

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
    // False when the archive held something else than the item, which has to go then.
    virtual bool EndItem() = 0;

    // False when the archive has nothing for the field, which then keeps its value.
    virtual bool BeginField(std::string_view name) = 0;
    // False when the archive held something else than the field's value.
    virtual bool EndField() = 0;

    // Raises an error that names the place.
    [[noreturn]] virtual void Fail(std::string_view reason) const = 0;
};

} // namespace Engine
