/*
 * Finds types by name and, for a given type, visits, copies or calls the fields and methods it has
 * described. The stored functions take untyped pointers that must point to exactly the class that
 * described them, so each step to a base passes the pointer through m_toBase.
 */
#include "engine/objects/Type.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace Engine
{

namespace
{
std::map<std::string_view, const Type*>& RegisteredTypes()
{
    // Made at first use, since RegisteredType objects in other source files register during static
    // initialisation, in no fixed order among the files.
    static std::map<std::string_view, const Type*> s_types;
    return s_types;
}
} // namespace

void Type::Register(const Type& type)
{
    if (!RegisteredTypes().try_emplace(type.Name(), &type).second)
        throw std::logic_error("Type registered twice: " + std::string(type.Name()));
}

const Type* Type::Find(std::string_view name)
{
    const auto found = RegisteredTypes().find(name);
    return found == RegisteredTypes().end() ? nullptr : found->second;
}

std::string_view Type::ShortName() const
{
    // Cut before the template arguments, whose own colons would be found otherwise:
    // Game::List<Core::Item> gives List<Core::Item>.
    const std::string_view outer = m_name.substr(0, m_name.find('<'));
    const std::size_t colon = outer.rfind(':');
    return colon == std::string_view::npos ? m_name : m_name.substr(colon + 1);
}

bool Type::IsA(const Type& other) const
{
    return this == &other || (m_base && m_base->IsA(other)) ||
           std::ranges::any_of(m_interfaces, [&](const Type* interface) { return interface->IsA(other); });
}

void Type::VisitFields(Archive& archive, void* object) const
{
    if (m_base)
        m_base->VisitFields(archive, m_toBase(object));
    for (const FieldInfo& field : m_fields)
    {
        if (!archive.BeginField(field.m_name))
            continue;
        field.m_visit(archive, object);
        archive.EndField();
    }
}

void Type::CopyFields(void* to, const void* from) const
{
    if (m_base)
        m_base->CopyFields(m_toBase(to), m_toBase(const_cast<void*>(from)));
    for (const FieldInfo& field : m_fields)
        field.m_copy(to, from);
}

bool Type::HasMethod(std::string_view name) const
{
    void* nobody = nullptr;
    return FindMethod(name, nobody);
}

const Type::MethodInfo* Type::FindMethod(std::string_view name, void*& owner) const
{
    const auto found = std::ranges::find(m_methods, name, &MethodInfo::m_name);
    if (found != m_methods.end())
        return &*found;
    if (!m_base)
        return nullptr;
    // The owner moves along with the search and ends up pointing to the class that has the method.
    // HasMethod passes null, which stays null.
    owner = m_toBase(owner);
    return m_base->FindMethod(name, owner);
}

bool Type::Invoke(Object& object, std::string_view method, const Argument& argument)
{
    // Gives the address of the whole object, as its own type expects; the Object part may lie
    // elsewhere in it.
    void* owner = dynamic_cast<void*>(&object);
    const MethodInfo* found = object.GetType().FindMethod(method, owner);
    if (!found)
        return false;
    // A method without a parameter accepts any argument and drops it, and an int 3 reaches a float
    // method as 3.0. Other mismatches call nothing.
    if (found->m_expected.index() == argument.index())
        found->m_invoke(owner, argument);
    else if (std::holds_alternative<std::monostate>(found->m_expected))
        found->m_invoke(owner, {});
    else if (std::holds_alternative<float>(found->m_expected) && std::holds_alternative<int>(argument))
        found->m_invoke(owner, float(std::get<int>(argument)));
    else
        return false;
    return true;
}

} // namespace Engine
