#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <type_traits>

namespace Engine
{

class Type;

// The base of scene objects, components and assets: what has an identity, and can be referred to after it is gone.
// The current application owns every object; code holds a Ref over time, and a plain pointer only within a call.
class Object
{
public:
    virtual ~Object() = default;
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    // Never used again within the application, also not for another kind of object. Never 0.
    std::int32_t InstanceId() const { return m_instanceId; }
    const Type& GetType() const { return *m_type; }

    // A component has its scene object's name.
    virtual const std::string& Name() const { return m_name; }
    virtual void SetName(std::string name) { m_name = std::move(name); }

protected:
    Object() = default;

private:
    friend class ComponentLoop;
    friend class ObjectTable;

    std::int32_t m_instanceId = 0;
    std::uint32_t m_slot = 0;
    bool m_beingDestroyed = false;
    const Type* m_type = nullptr;
    std::string m_name;
};

// Refers to an object of the current application without keeping it: it reads as none once the object is destroyed.
template<class T = Object>
class Ref;

template<>
class Ref<Object>
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const Object* object);

    Object* Get() const;
    explicit operator bool() const { return Get() != nullptr; }
    Object* operator->() const { return Get(); }

    // Two references to objects that are gone differ when the objects did.
    bool operator==(const Ref&) const = default;
    std::int32_t InstanceId() const { return m_instanceId; }

private:
    std::int32_t m_instanceId = 0;
    std::uint32_t m_slot = 0;
};

template<class T>
class Ref : public Ref<Object>
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const T* object) : Ref<Object>(object) {}
    template<std::derived_from<T> U>
    Ref(const Ref<U>& other) : Ref<Object>(other)
    {
    }

    T* Get() const { return static_cast<T*>(Ref<Object>::Get()); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }
};

// Destroys an object, with everything below it, after the frame's late updates.
void Destroy(Object* object);
// The same, once the game's time has moved on by some seconds.
void Destroy(Object* object, float delay);
// Destroys it now. Its memory stays until the frame ends, so that it may do this to itself.
void DestroyImmediate(Object* object);

} // namespace Engine
