#include "packages/localisation/StringTable.h"

#include "engine/objects/Values.h"

namespace Localisation
{

namespace
{

const Engine::RegisteredType<StringTableData> s_table;

} // namespace

void StringTableEntry::Visit(Engine::Archive& archive)
{
    archive.Field("Key", m_key);
    archive.Field("Value", m_value);
}

void StringTableData::Describe(Engine::TypeBuilder<StringTableData>& type)
{
    type.Base<Engine::Asset>();
    type.Field<&StringTableData::m_strings>("Strings");
}

} // namespace Localisation
