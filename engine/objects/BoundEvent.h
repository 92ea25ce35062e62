#pragma once

#include "engine/objects/Archive.h"
#include "engine/objects/Type.h"

#include <string>
#include <vector>

namespace Engine
{

// In data an argument stands under the name of its kind: "text", "bool", "int", "float" or "object".
void VisitArgument(Archive& archive, Argument& argument);

// An event whose handlers stand in data: each names an object, one of its methods and perhaps an argument.
class BoundEvent
{
public:
    struct Binding
    {
        Ref<Object> m_target;
        std::string m_method;
        Argument m_argument;

        void Visit(Archive& archive);
    };

    std::vector<Binding> m_bindings;

    // Calls the methods in order, each with its own argument or else with the event's, if it takes one. A target that
    // is gone is passed over; a method that its target doesn't have, or an error in one, is written to the console and
    // ends that call only.
    void Invoke(const Argument& argument = {}) const;

    void Visit(Archive& archive);
};

} // namespace Engine
