#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Engine
{

class PluginObject;
using PluginPointer = std::shared_ptr<PluginObject>;

// What an argument or a result may be. The first is the plug-in's null.
using PluginValue =
    std::variant<std::monostate, bool, std::int64_t, double, std::string, std::vector<std::string>, PluginPointer>;

// A call that the plug-in refused, or that failed inside it.
class PluginException : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

namespace Detail
{

template<class T>
PluginValue ToPluginValue(T value)
{
    if constexpr (requires { value.has_value(); })
        return value ? ToPluginValue(*std::move(value)) : PluginValue();
    else if constexpr (std::convertible_to<T, std::string_view>)
        return std::string(std::string_view(value));
    else
        return PluginValue(std::move(value));
}

template<class T>
T FromPluginValue(const PluginValue& value)
{
    if constexpr (std::same_as<T, PluginValue>)
        return value;
    else
    {
        if (std::holds_alternative<std::monostate>(value))
            return T();
        if constexpr (requires(T optional) { optional.has_value(); })
            return FromPluginValue<typename T::value_type>(value);
        else if constexpr (std::integral<T> && !std::same_as<T, bool>)
        {
            if (const auto* number = std::get_if<std::int64_t>(&value); number && std::in_range<T>(*number))
                return T(*number);
        }
        else
        {
            using Stored = std::conditional_t<std::floating_point<T>, double, T>;
            if (const auto* stored = std::get_if<Stored>(&value))
                return T(*stored);
        }
        throw PluginException("A plug-in's value is of another type than its taker expects");
    }
}

} // namespace Detail

// An object of the phone's side, or of the application's for the phone to call: methods by name, and nothing else that
// the other side knows. Numbers, texts, lists of texts and further objects pass between them; where a null comes, the
// taker gets the empty value of its type.
//
//     purchase->Method("GetPurchaseData", [json] { return json; });
//     const auto data = purchase->Call<std::string>("GetPurchaseData");
class PluginObject
{
public:
    PluginObject() = default;
    virtual ~PluginObject() = default;
    PluginObject(const PluginObject&) = delete;
    PluginObject& operator=(const PluginObject&) = delete;

    // Adds a method, or replaces the one of that name.
    template<class F>
    void Method(std::string name, F function)
    {
        SetMethod(std::move(name), Wrap(std::function(std::move(function))));
    }
    // A derived class adds its own functions.
    template<class C, class R, class... A>
    void Method(std::string name, R (C::*function)(A...))
    {
        Method(std::move(name), std::function<R(A...)>(std::bind_front(function, static_cast<C*>(this))));
    }

    // An error that the method raises reaches the caller.
    template<class R = void, class... A>
    R Call(std::string_view method, A... arguments) const
    {
        const PluginValue list[] = {Detail::ToPluginValue(std::move(arguments))..., PluginValue()};
        const PluginValue result = Invoke(method, std::span(list, sizeof...(A)));
        if constexpr (!std::is_void_v<R>)
            return Detail::FromPluginValue<R>(result);
    }

private:
    using Function = std::function<PluginValue(std::span<const PluginValue>)>;

    template<class R, class... A>
    static Function Wrap(std::function<R(A...)> function)
    {
        return [function = std::move(function)](std::span<const PluginValue> arguments)
        {
            if (arguments.size() != sizeof...(A))
                throw PluginException("A plug-in's method takes another number of arguments");
            return Apply(function, arguments, std::index_sequence_for<A...>());
        };
    }

    template<class R, class... A, std::size_t... I>
    static PluginValue Apply(
        const std::function<R(A...)>& function, [[maybe_unused]] std::span<const PluginValue> arguments,
        std::index_sequence<I...>)
    {
        if constexpr (std::is_void_v<R>)
        {
            function(Detail::FromPluginValue<std::decay_t<A>>(arguments[I])...);
            return {};
        }
        else
            return Detail::ToPluginValue(function(Detail::FromPluginValue<std::decay_t<A>>(arguments[I])...));
    }

    void SetMethod(std::string name, Function function);
    PluginValue Invoke(std::string_view method, std::span<const PluginValue> arguments) const;

    std::map<std::string, Function, std::less<>> m_methods;
};

} // namespace Engine
