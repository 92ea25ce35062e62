#pragma once

#include "engine/async/Task.h"
#include "engine/objects/Asset.h"
#include "engine/scenes/AssetSource.h"
#include "engine/scenes/ObjectFile.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace Engine
{

// The current application's templates and assets, read at first use and kept while their source is there.
class Assets
{
public:
    static Assets& Current();

    void SetSource(std::shared_ptr<const AssetSource> source);
    // What is there now. It doesn't change when folders come and go, so that a worker may read from it.
    std::shared_ptr<const AssetSource> Source() const { return m_source; }

    // Lets the files of a folder ("Bundles/bots/") come from a source of their own.
    void Mount(std::string folder, std::shared_ptr<const AssetSource> source);
    // Takes the folder away, and destroys the templates and assets that came from it.
    void Unmount(std::string_view folder);

    // Gives the system back the memory of what has gone. Assets themselves stay as long as their source: code refers to
    // them in ways that nobody counts.
    static void UnloadUnused();

    // The main object of the file `<path>.json`; none without such a file. A bad file is an ObjectFileError.
    Object* Load(std::string_view path);
    // An object or component by its id within the file.
    Object* Load(std::string_view path, std::string_view id);

    // Reads the file on a worker first. Ends in a later frame, also when the file was loaded before.
    Task<Object*> LoadAsync(std::string path);

    // The same by type: none when the file holds something else. A component's type finds it on a template.
    template<class T>
    T* Load(std::string_view path)
    {
        return static_cast<T*>(As(Load(path), Type::Of<T>()));
    }

    // The path of a main object that came from a file, with the id behind it for a part.
    std::optional<std::string> PathOf(const Object& object) const;

    // The object itself, or the component of that type on it.
    static Object* As(Object* object, const Type& type);

private:
    const ObjectFile::Contents* Find(std::string_view path);
    const ObjectFile::Contents& Add(const std::string& path, const ObjectFile& file);

    std::shared_ptr<const MountedSource> m_source = std::make_shared<MountedSource>(); // Replaced, never changed.
    std::unordered_map<std::string, std::unique_ptr<ObjectFile::Contents>> m_loaded;
};

// The settings that are built into the program, by name: the files below "Resources".
template<class T>
T* LoadResource(std::string_view name)
{
    return Assets::Current().Load<T>("Resources/" + std::string(name));
}

} // namespace Engine
