#include "engine/scenes/Assets.h"

#include "engine/async/FrameLoop.h"
#include "engine/async/Workers.h"
#include "engine/context/Context.h"
#include "engine/objects/Component.h"
#include "engine/objects/GameObject.h"

#include <malloc.h>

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

void Assets::SetSource(std::shared_ptr<const AssetSource> source)
{
    const auto changed = std::make_shared<MountedSource>(*m_source);
    changed->m_base = std::move(source);
    m_source = changed;
}

void Assets::Mount(std::string folder, std::shared_ptr<const AssetSource> source)
{
    const auto changed = std::make_shared<MountedSource>(*m_source);
    changed->m_folders.insert_or_assign(std::move(folder), std::move(source));
    m_source = changed;
}

void Assets::Unmount(std::string_view folder)
{
    const auto changed = std::make_shared<MountedSource>(*m_source);
    changed->m_folders.erase(std::string(folder));
    m_source = changed;

    std::erase_if(
        m_loaded,
        [folder](const auto& entry)
        {
            const auto& [path, contents] = entry;
            if (!path.starts_with(folder))
                return false;
            DestroyImmediate(contents->m_asset);
            for (GameObject* root : contents->m_roots)
                DestroyImmediate(root);
            return true;
        });
}

void Assets::UnloadUnused()
{
    malloc_trim(0);
}

const ObjectFile::Contents* Assets::Find(std::string_view path)
{
    const std::string key(path);
    if (const auto found = m_loaded.find(key); found != m_loaded.end())
        return found->second.get();

    const std::optional<std::string> text = m_source->Read(key + ".json");
    if (!text)
        return nullptr;
    return &Add(key, ObjectFile(key, *text));
}

const ObjectFile::Contents& Assets::Add(const std::string& path, const ObjectFile& file)
{
    ObjectFile::Contents& contents = *m_loaded.emplace(path, std::make_unique<ObjectFile::Contents>()).first->second;
    try
    {
        file.Load(contents);
    }
    catch (...)
    {
        m_loaded.erase(path);
        throw;
    }
    return contents;
}

Task<Object*> Assets::LoadAsync(std::string path)
{
    if (!m_loaded.contains(path))
    {
        const auto source = m_source;
        const std::shared_ptr<const ObjectFile> file = co_await RunOnWorker(
            [source, path]
            {
                const std::optional<std::string> text = source->Read(path + ".json");
                return text ? std::make_shared<const ObjectFile>(path, *text) : nullptr;
            });
        // Meanwhile the file may have been loaded by others, or its folder may have gone.
        if (file && !m_loaded.contains(path) && m_source->SourceOf(path) == source->SourceOf(path))
            Add(path, *file);
    }
    else
        co_await NextFrame();
    co_return Load(path);
}

Object* Assets::Load(std::string_view path)
{
    const ObjectFile::Contents* contents = Find(path);
    return contents ? MainObject(*contents) : nullptr;
}

Object* Assets::Load(std::string_view path, std::string_view id)
{
    const ObjectFile::Contents* contents = Find(path);
    return contents ? contents->Find(id) : nullptr;
}

std::optional<std::string> Assets::PathOf(const Object& object) const
{
    for (const auto& [path, contents] : m_loaded)
    {
        if (MainObject(*contents) == &object)
            return path;
        for (const auto& [id, part] : contents->m_ids)
            if (part == &object)
                return path + "#" + id;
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
