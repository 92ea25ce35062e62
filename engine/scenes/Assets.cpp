#include "engine/scenes/Assets.h"

#include "engine/context/Context.h"
#include "engine/objects/Component.h"
#include "engine/objects/GameObject.h"

namespace Engine
{

namespace
{

const ApplicationState<Assets> s_assets;

Object* MainObject(const ObjectFile::Contents& contents)
{
    if (contents.m_asset)
        return contents.m_asset;
    return contents.m_roots.empty() ? nullptr : contents.m_roots.front();
}

} // namespace

Assets& Assets::Current()
{
    return *s_assets;
}

const ObjectFile::Contents* Assets::Find(std::string_view path)
{
    const std::string key(path);
    if (const auto found = m_loaded.find(key); found != m_loaded.end())
        return found->second.get();

    const std::optional<std::string> text = m_source->Read(key + ".json");
    if (!text)
        return nullptr;
    const ObjectFile file(key, *text);
    ObjectFile::Contents& contents = *m_loaded.emplace(key, std::make_unique<ObjectFile::Contents>()).first->second;
    try
    {
        file.Load(contents);
    }
    catch (...)
    {
        m_loaded.erase(key);
        throw;
    }
    return &contents;
}

Object* Assets::Load(std::string_view path)
{
    const ObjectFile::Contents* contents = Find(path);
    return contents ? MainObject(*contents) : nullptr;
}

Object* Assets::Load(std::string_view path, int id)
{
    if (const ObjectFile::Contents* contents = Find(path))
        for (const auto& [known, object] : contents->m_ids)
            if (known == id)
                return object;
    return nullptr;
}

std::optional<std::string> Assets::PathOf(const Object& object) const
{
    for (const auto& [path, contents] : m_loaded)
    {
        if (MainObject(*contents) == &object)
            return path;
        for (const auto& [id, part] : contents->m_ids)
            if (part == &object)
                return path + "#" + std::to_string(id);
    }
    return std::nullopt;
}

Object* Assets::As(Object* object, const Type& type)
{
    if (!object || object->GetType().IsA(type))
        return object;
    if (const auto* gameObject = dynamic_cast<const GameObject*>(object))
        for (Component* component : gameObject->Components())
            if (component->GetType().IsA(type))
                return component;
    return nullptr;
}

} // namespace Engine
