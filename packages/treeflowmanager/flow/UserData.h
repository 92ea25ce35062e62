#pragma once

#include <memory>
#include <string>
#include <type_traits>
#include <utility>

namespace Flow
{

// Any value that travels with a trigger. It is read back as what it is, or as a class or interface that it derives
// from. Copies share the value.
class UserData
{
public:
    UserData() = default;
    UserData(const char* text) : UserData(std::string(text)) {}
    template<class T>
    requires(!std::is_same_v<std::remove_cvref_t<T>, UserData>) UserData(T&& value)
        : m_value(std::make_shared<const Value<std::remove_cvref_t<T>>>(std::forward<T>(value)))
    {
    }

    explicit operator bool() const { return m_value != nullptr; }

    // None when the value is nothing of the kind.
    template<class T>
    const T* As() const
    {
        if (!m_value)
            return nullptr;
        try
        {
            m_value->Throw();
        }
        catch (const T* value) // The one place where C++ finds a base that the caller names and the value doesn't.
        {
            return value;
        }
        catch (...)
        {
        }
        return nullptr;
    }

private:
    struct AnyValue
    {
        virtual ~AnyValue() = default;
        [[noreturn]] virtual void Throw() const = 0;
    };

    template<class T>
    struct Value : AnyValue
    {
        template<class U>
        explicit Value(U&& value) : m_value(std::forward<U>(value))
        {
        }
        [[noreturn]] void Throw() const override { throw &m_value; }

        T m_value;
    };

    std::shared_ptr<const AnyValue> m_value;
};

} // namespace Flow
