#include "engine/objects/BoundEvent.h"

#include "engine/diagnostics/Console.h"
#include "engine/objects/Values.h"

namespace Engine
{

namespace
{

constexpr std::string_view KindNames[] = {"", "text", "bool", "int", "float", "object"};

template<std::size_t Kind>
void VisitArgumentFrom(Archive& archive, Argument& argument)
{
    if constexpr (Kind < std::variant_size_v<Argument>)
    {
        if (archive.IsReading() ? archive.BeginField(KindNames[Kind])
                                : argument.index() == Kind && archive.BeginField(KindNames[Kind]))
        {
            if (argument.index() != Kind)
                argument.emplace<Kind>();
            VisitValue(archive, std::get<Kind>(argument));
            archive.EndField();
            return;
        }
        VisitArgumentFrom<Kind + 1>(archive, argument);
    }
}

} // namespace

void VisitArgument(Archive& archive, Argument& argument)
{
    VisitArgumentFrom<1>(archive, argument);
}

void BoundEvent::Binding::Visit(Archive& archive)
{
    archive.Field("target", m_target);
    archive.Field("method", m_method);
    VisitArgument(archive, m_argument);
}

void BoundEvent::Visit(Archive& archive)
{
    VisitValue(archive, m_bindings);
}

void BoundEvent::Invoke(const Argument& argument) const
{
    for (const Binding& binding : std::vector(m_bindings))
    {
        Object* target = binding.m_target.Get();
        if (!target)
            continue;
        try
        {
            const bool hasOwn = binding.m_argument.index() != 0;
            if (!Type::Invoke(*target, binding.m_method, hasOwn ? binding.m_argument : argument) &&
                (hasOwn || !Type::Invoke(*target, binding.m_method, {})))
                Console::Current().Error(
                    std::string(target->GetType().Name()) + " has no method " + binding.m_method +
                    " that takes the event's argument");
        }
        catch (...)
        {
            Console::Current().Exception(std::current_exception(), target);
        }
    }
}

} // namespace Engine
