#pragma once

#include "engine/async/Task.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/Asset.h"
#include "engine/objects/GameObject.h"

#include <cstdint>
#include <string>

namespace AssetBundles
{

// Names one asset of a bundle, for data that shouldn't load it before it is needed. All fields with the same names and
// type share the loaded object: it is held until each Load has had its Unload. The bundle itself must be requested
// before, and by somebody else.
class ABundleResourceField
{
public:
    std::string m_assetBundle; // Empty: the field names nothing, and loading does nothing.
    std::string m_assetName;
    std::string m_subAssetName;

    bool IsValid() const { return !m_assetBundle.empty(); }

    // Ends once the object is there, or can't be had; the log says why then. The reference counts either way. Without a
    // request for the bundle it fails.
    Engine::Task<> Load() const { return Load(*this); }
    void Unload() const;

    bool operator==(const ABundleResourceField&) const = default;
    // 0 for a field that names nothing.
    std::int32_t GetHashCode() const;

    void Visit(Engine::Archive& archive);

protected:
    explicit ABundleResourceField(const Engine::Type& type) : m_type(&type) {}
    Engine::Object* LoadedObject() const;

private:
    static Engine::Task<> Load(ABundleResourceField field); // The caller's may go meanwhile.

    const Engine::Type* m_type;
};

std::string ToText(const ABundleResourceField& field);

template<class T>
class BundleResourceField : public ABundleResourceField
{
public:
    BundleResourceField() : ABundleResourceField(Engine::Type::Of<T>()) {}

    // The loaded object, if there is one.
    T* Resource() const { return static_cast<T*>(LoadedObject()); }
};

using SpriteResourceField = BundleResourceField<Engine::Sprite>;
using TextureResourceField = BundleResourceField<Engine::Texture>;
using PrefabResourceField = BundleResourceField<Engine::GameObject>;
using MaterialResourceField = BundleResourceField<Engine::Material>;
using ScriptableObjectResourceField = BundleResourceField<Engine::Asset>;

} // namespace AssetBundles
