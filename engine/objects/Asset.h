#pragma once

#include "engine/objects/ObjectTable.h"
#include "engine/objects/Type.h"

namespace Engine
{

// Data with an identity that lives outside the scenes: settings, tables, definitions. A family of assets derives from
// it, directly or not, and describes its fields.
class Asset : public Object
{
public:
    template<std::derived_from<Asset> T>
    static T& Create()
    {
        return ObjectTable::Current().Add(std::make_unique<T>(), Type::Of<T>());
    }

    static void Describe(TypeBuilder<Asset>& type) { type.Base<Object>(); }
};

} // namespace Engine
