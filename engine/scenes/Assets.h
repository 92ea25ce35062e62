#pragma once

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

// The current application's templates and assets, read at first use and kept.
class Assets
{
public:
    static Assets& Current();

    void SetSource(std::shared_ptr<const AssetSource> source) { m_source = std::move(source); }
    const std::shared_ptr<const AssetSource>& Source() const { return m_source; }

    // The main object of the file `<path>.json`; none without such a file. A bad file is an ObjectFileError.
    Object* Load(std::string_view path);
    // An object or component by its id within the file.
    Object* Load(std::string_view path, int id);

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

    std::shared_ptr<const AssetSource> m_source = std::make_shared<MemorySource>();
    std::unordered_map<std::string, std::unique_ptr<ObjectFile::Contents>> m_loaded;
};

// The settings that are built into the program, by name: the files below "Resources".
template<class T>
T* LoadResource(std::string_view name)
{
    return Assets::Current().Load<T>("Resources/" + std::string(name));
}

} // namespace Engine
