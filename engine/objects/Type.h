#pragma once

#include "engine/objects/Archive.h"
#include "engine/objects/Object.h"

#include <memory>
#include <span>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <variant>
#include <vector>

namespace Engine
{

template<class T>
class TypeBuilder;

// The one value that a stored method call may carry. Enumerations come as int.
using Argument = std::variant<std::monostate, std::string, bool, int, float, Ref<Object>>;

// What the running program knows of a class: its name, bases and interfaces, how to make one, and those fields and
// methods that data may name. A class tells them itself, one line each, in its .cpp file:
//
//     const RegisteredType<Goal> s_goal;                     // data may name Game::Goal
//
//     void Goal::Describe(TypeBuilder<Goal>& type)           // static and public
//     {
//         type.Base<Component>();
//         type.Fields<&Goal::m_radius, &Goal::m_depth>();    // by their own names
//         type.Field<&Goal::m_colour>("Color");
//         type.Method<&Goal::Open>("Open");
//     }
//
// Such a file includes Values.h. A class without the function of its own counts as described by its nearest base.
// Types are the same for all applications and never change.
class Type
{
public:
    struct FieldInfo
    {
        std::string_view m_name;
        void (*m_visit)(Archive& archive, void* owner);
        void (*m_copy)(void* to, const void* from);
    };

    struct MethodInfo
    {
        std::string_view m_name;
        Argument m_expected; // Of the kind that the method takes.
        void (*m_invoke)(void* owner, const Argument& argument);
    };

    template<class T>
    static const Type& Of();
    // None for a name that no RegisteredType has.
    static const Type* Find(std::string_view name);

    // With its namespaces: Core::Application.
    std::string_view Name() const { return m_name; }
    std::string_view ShortName() const;
    const Type* Base() const { return m_base; }
    std::span<const Type* const> Interfaces() const { return m_interfaces; }

    // Whether the type is that one, derives from it or implements it.
    bool IsA(const Type& other) const;

    bool IsAbstract() const { return !m_create; }
    std::unique_ptr<Object> Create() const { return std::unique_ptr<Object>(m_create()); }

    // The bases' fields come first. The pointers are to exactly this type.
    void VisitFields(Archive& archive, void* object) const;
    void CopyFields(void* to, const void* from) const;

    // Whether data may name such a method, the bases' ones included.
    bool HasMethod(std::string_view name) const;
    // Calls the method of that name; false when the object's type has none that takes such an argument. An int serves
    // where a float is taken.
    static bool Invoke(Object& object, std::string_view method, const Argument& argument);

    // For components: when they run among others, and which of Component's functions they have.
    int ExecutionOrder() const { return m_executionOrder; }
    unsigned Hooks() const { return m_hooks; }

private:
    template<class T>
    friend class TypeBuilder;
    template<class T>
    friend class RegisteredType;

    const MethodInfo* FindMethod(std::string_view name, void*& owner) const;
    static void Register(const Type& type);

    std::string_view m_name;
    const Type* m_base = nullptr;
    void* (*m_toBase)(void*) = nullptr;
    std::vector<const Type*> m_interfaces;
    Object* (*m_create)() = nullptr;
    std::vector<FieldInfo> m_fields;
    std::vector<MethodInfo> m_methods;
    int m_executionOrder = 0;
    unsigned m_hooks = 0;
};

// Lets scene files and other data name a type.
template<class T>
class RegisteredType
{
public:
    RegisteredType() { Type::Register(Type::Of<T>()); }
};

namespace Detail
{

template<class T>
constexpr std::string_view QualifiedName()
{
    // "... QualifiedName() [with T = Core::Log; ...]"
    std::string_view name = __PRETTY_FUNCTION__;
    name.remove_prefix(name.find("T = ") + 4);
    return name.substr(0, name.find_first_of(";]"));
}

template<auto Member>
constexpr std::string_view MemberName()
{
    // "... MemberName() [with auto Member = &Core::Log::m_level; ...]"
    std::string_view name = __PRETTY_FUNCTION__;
    name.remove_prefix(name.find("Member = "));
    name = name.substr(0, name.find_first_of(";]"));
    return name.substr(name.rfind(':') + 1);
}

template<class F>
struct MethodTraits;

template<class C, class R, class... A>
struct MethodTraits<R (C::*)(A...)>
{
    static_assert(sizeof...(A) <= 1, "Data holds one argument at the most");
    using Parameter = std::tuple_element_t<0, std::tuple<A..., std::monostate>>;
};

template<class C, class R, class... A>
struct MethodTraits<R (C::*)(A...) const> : MethodTraits<R (C::*)(A...)>
{
};

// The kind of argument that a parameter takes, and the way from one to the other.
template<class P>
struct ParameterTraits
{
    using Kind = std::conditional_t<std::is_enum_v<P>, int, P>;
    static P From(const Argument& argument) { return P(std::get<Kind>(argument)); }
};

template<>
struct ParameterTraits<std::string_view>
{
    using Kind = std::string;
    static std::string_view From(const Argument& argument) { return std::get<std::string>(argument); }
};

template<std::derived_from<Object> T>
struct ParameterTraits<T*>
{
    using Kind = Ref<Object>;
    static T* From(const Argument& argument) { return dynamic_cast<T*>(std::get<Kind>(argument).Get()); }
};

} // namespace Detail

template<class T>
class TypeBuilder
{
public:
    template<class B>
    void Base()
    {
        static_assert(std::derived_from<T, B>);
        m_type.m_base = &Type::Of<B>();
        m_type.m_toBase = [](void* object) -> void* { return static_cast<B*>(static_cast<T*>(object)); };
    }

    template<class I>
    void Interface()
    {
        static_assert(std::derived_from<T, I>);
        m_type.m_interfaces.push_back(&Type::Of<I>());
    }

    template<auto... Members>
    void Fields()
    {
        (Field<Members>(Detail::MemberName<Members>()), ...);
    }

    // For data that calls the field otherwise.
    template<auto Member>
    void Field(std::string_view name)
    {
        m_type.m_fields.push_back(
            {name, [](Archive& archive, void* owner) { VisitValue(archive, static_cast<T*>(owner)->*Member); },
             [](void* to, const void* from) { static_cast<T*>(to)->*Member = static_cast<const T*>(from)->*Member; }});
    }

    template<auto Member>
    void Method(std::string_view name)
    {
        using Parameter = std::remove_cvref_t<typename Detail::MethodTraits<decltype(Member)>::Parameter>;
        if constexpr (std::same_as<Parameter, std::monostate>)
            m_type.m_methods.push_back(
                {name, {}, [](void* owner, const Argument&) { (static_cast<T*>(owner)->*Member)(); }});
        else
            m_type.m_methods.push_back(
                {name, typename Detail::ParameterTraits<Parameter>::Kind{}, [](void* owner, const Argument& argument) {
                     (static_cast<T*>(owner)->*Member)(Detail::ParameterTraits<Parameter>::From(argument));
                 }});
    }

private:
    friend class Type;

    static Type Build()
    {
        TypeBuilder builder;
        Type& type = builder.m_type;
        type.m_name = Detail::QualifiedName<T>();
        if constexpr (std::derived_from<T, Object> && std::is_default_constructible_v<T>)
            type.m_create = []() -> Object* { return new T; };
        if constexpr (requires { T::ExecutionOrder; })
            type.m_executionOrder = T::ExecutionOrder;
        if constexpr (requires { T::template OverriddenHooks<T>(); })
            type.m_hooks = T::template OverriddenHooks<T>();
        if constexpr (requires { &T::Describe; })
        {
            using Described = decltype(DescribedBy(&T::Describe));
            if constexpr (std::same_as<Described, std::type_identity<T>>)
                T::Describe(builder);
            else
                builder.Base<typename Described::type>();
        }
        return std::move(type);
    }

    template<class D>
    static std::type_identity<D> DescribedBy(void (*)(TypeBuilder<D>&));

    Type m_type;
};

template<class T>
const Type& Type::Of()
{
    static const Type s_type = TypeBuilder<T>::Build();
    return s_type;
}

} // namespace Engine
