#include "engine/scenes/ObjectFile.h"

#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/text/Format.h"

#include <charconv>
#include <set>
#include <unordered_map>

#include <nlohmann/json.hpp>

namespace Engine
{

namespace
{

using Json = nlohmann::ordered_json;

// ---- Reading -------------------------------------------------------------------------------------------------------

// Walks through a file's values beside the objects that take them. It always knows where it is, for errors, and which
// fields nobody asked for, which are misspelt then.
class Reader : public Archive
{
public:
    Reader(const std::string& path, ObjectFile::Contents& contents, const Json& root)
        : m_path(path),
          m_contents(contents),
          m_frames{{&root, {}}}
    {
    }

    bool IsReading() const override { return true; }
    void Value(bool& value) override { value = Get<bool>(&Json::is_boolean, "true or false"); }
    void Value(std::int64_t& value) override { value = Get<std::int64_t>(&Json::is_number_integer, "a whole number"); }
    void Value(float& value) override { value = Get<float>(&Json::is_number, "a number"); }
    void Value(double& value) override { value = Get<double>(&Json::is_number, "a number"); }
    void Value(std::string& value) override { value = Get<std::string>(&Json::is_string, "a text"); }
    void Value(Ref<Object>& value, const Type& type) override
    {
        if (Top().is_null())
        {
            value = nullptr;
            return;
        }
        const std::string name = Get<std::string>(&Json::is_string, "a reference or null");
        value = Assets::As(Resolve(name), type);
        if (!value)
            Fail("'" + name + "' refers to no " + std::string(type.Name()));
    }

    std::size_t ListSize(std::size_t) override
    {
        if (!Top().is_array())
            Fail("expected a list");
        return Top().size();
    }
    void BeginItem(std::size_t index) override { Enter(Top()[index], Format("[{0}]", index)); }
    void EndItem() override { Leave(); }
    bool BeginField(std::string_view name) override
    {
        if (!Top().is_object())
            Fail("expected fields in braces");
        m_frames.back().m_known.emplace(name);
        const auto found = Top().find(name);
        if (found == Top().end())
            return false;
        Enter(*found, Format(".{0}", name));
        return true;
    }
    void EndField() override { Leave(); }

    [[noreturn]] void Fail(std::string_view reason) const override
    {
        std::string place;
        for (const Frame& frame : m_frames)
            place += frame.m_name;
        throw ObjectFileError(
            m_path + ": " + place.substr(place.starts_with('.') ? 1 : 0) + ": " + std::string(reason));
    }

    template<class T>
    T Field(std::string_view name, T value)
    {
        if (BeginField(name))
        {
            VisitValue(*this, value);
            EndField();
        }
        return value;
    }

    // Calls for each item of a list that may be left out.
    template<class F>
    void ForEach(std::string_view name, F&& read)
    {
        if (!BeginField(name))
            return;
        for (std::size_t i = 0, size = ListSize(0); i < size; ++i)
        {
            BeginItem(i);
            read();
            EndItem();
        }
        EndField();
    }

    // The type that the field "type" names, or the fallback.
    const Type& ReadType(const Type& required, const Type* fallback = nullptr)
    {
        const std::string name = Field<std::string>("type", fallback ? std::string(fallback->Name()) : "");
        const Type* type = Type::Find(name);
        if (!type || !type->IsA(required) || type->IsAbstract())
            Fail("'" + name + "' is no " + std::string(required.Name()) + " that can be made");
        return *type;
    }

    // Remembers that the value here has the object's fields. They are read when all objects are made, since they may
    // refer to any of them.
    void ReadFieldsLater(Object& object)
    {
        m_later.push_back({&object, m_frames});
        m_frames.back().m_isRead = false;
    }
    void ReadLaterFields()
    {
        for (Later& later : m_later)
        {
            m_frames = std::move(later.m_frames);
            later.m_object->GetType().VisitFields(*this, dynamic_cast<void*>(later.m_object));
            CheckFields();
        }
    }

    // Nothing may stand here that nobody asked for.
    void CheckFields() const
    {
        if (!Top().is_object() || !m_frames.back().m_isRead)
            return;
        for (const auto& [name, value] : Top().items())
            if (!m_frames.back().m_known.contains(name))
                Fail("unknown field '" + name + "'");
    }

private:
    struct Frame
    {
        const Json* m_value;
        std::string m_name;
        std::set<std::string, std::less<>> m_known = {};
        bool m_isRead = true;
    };

    struct Later
    {
        Object* m_object;
        std::vector<Frame> m_frames;
    };

    const Json& Top() const { return *m_frames.back().m_value; }
    void Enter(const Json& value, std::string name) { m_frames.push_back({&value, std::move(name)}); }
    void Leave()
    {
        CheckFields();
        m_frames.pop_back();
    }

    template<class T>
    T Get(bool (Json::*isKind)() const noexcept, const char* kind) const
    {
        if (!(Top().*isKind)())
            Fail(std::string("expected ") + kind);
        return Top().get<T>();
    }

    Object* Resolve(std::string_view name) const
    {
        const std::size_t hash = name.find('#');
        if (hash == std::string_view::npos)
            return Assets::Current().Load(name);
        int id = 0;
        const std::string_view digits = name.substr(hash + 1);
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), id);
        if (error != std::errc() || end != digits.data() + digits.size())
            Fail("'" + std::string(name) + "' is no reference");
        if (hash > 0)
            return Assets::Current().Load(name.substr(0, hash), id);
        for (const auto& [known, object] : m_contents.m_ids)
            if (known == id)
                return object;
        return nullptr;
    }

    const std::string& m_path;
    ObjectFile::Contents& m_contents;
    std::vector<Frame> m_frames;
    std::vector<Later> m_later;
};

class Loader
{
public:
    Loader(Reader& reader, ObjectFile::Contents& contents) : m_reader(reader), m_contents(contents) {}

    void Load()
    {
        if (m_reader.BeginField("asset"))
        {
            const Type& type = m_reader.ReadType(Type::Of<Asset>());
            m_contents.m_asset = dynamic_cast<Asset*>(&ObjectTable::Current().Add(type.Create(), type));
            m_contents.m_asset->SetName(m_reader.Field<std::string>("name", ""));
            m_reader.ReadFieldsLater(*m_contents.m_asset);
            m_reader.EndField();
        }
        m_reader.ForEach("objects", [this] { m_contents.m_roots.push_back(&LoadObject()); });
        m_reader.CheckFields();
        m_reader.ReadLaterFields();
    }

private:
    GameObject& LoadObject()
    {
        const Type* transformType = &Type::Of<Transform>();
        const bool hasTransform = m_reader.BeginField("transform");
        if (hasTransform)
            transformType = &m_reader.ReadType(*transformType, transformType);

        GameObject& object = GameObject::CreateDetached("", *transformType);
        if (hasTransform)
        {
            LoadComponent(object.GetTransform());
            m_reader.EndField();
        }
        LoadId(object);
        object.SetName(m_reader.Field<std::string>("name", ""));
        object.m_layer = m_reader.Field("layer", 0);
        object.m_hideFlags = m_reader.Field("hideFlags", HideFlags::None);
        object.SetActive(m_reader.Field("active", true));
        m_reader.ForEach(
            "components", [&] { LoadComponent(object.AddComponent(m_reader.ReadType(Type::Of<Component>()))); });
        m_reader.ForEach("children", [&] { LoadObject().Place(object.GetTransform()); });
        return object;
    }

    void LoadComponent(Component& component)
    {
        LoadId(component);
        component.SetEnabled(m_reader.Field("enabled", true));
        m_reader.ReadFieldsLater(component);
    }

    void LoadId(Object& object)
    {
        if (const int id = m_reader.Field("id", 0); id != 0)
            m_contents.m_ids.emplace_back(id, &object);
    }

    Reader& m_reader;
    ObjectFile::Contents& m_contents;
};

// ---- Writing -------------------------------------------------------------------------------------------------------

// The number whose text is the shortest that reads back as the float.
double ShortestDouble(float value)
{
    char text[32];
    const auto end = std::to_chars(text, text + sizeof text, value).ptr;
    double result = 0;
    std::from_chars(text, end, result);
    return result;
}

class Writer : public Archive
{
public:
    explicit Writer(std::span<GameObject* const> roots)
    {
        // Everything that could be referred to gets an id; those that nobody refers to are taken out again.
        for (const GameObject* root : roots)
            root->VisitTree(
                [this](const GameObject& object)
                {
                    AddId(object);
                    for (const Component* component : object.Components())
                        AddId(*component);
                    return true;
                });
    }

    bool IsReading() const override { return false; }
    void Value(bool& value) override { Top() = value; }
    void Value(std::int64_t& value) override { Top() = value; }
    void Value(float& value) override { Top() = ShortestDouble(value); }
    void Value(double& value) override { Top() = value; }
    void Value(std::string& value) override { Top() = value; }
    void Value(Ref<Object>& value, const Type&) override
    {
        const Object* object = value.Get();
        Top() = nullptr;
        if (!object)
            return;
        if (const auto id = m_ids.find(object); id != m_ids.end())
        {
            m_usedIds.insert(id->second);
            Top() = Format("#{0}", id->second);
        }
        else if (const auto path = Assets::Current().PathOf(*object))
            Top() = *path;
    }
    std::size_t ListSize(std::size_t size) override
    {
        Top() = Json::array();
        return size;
    }
    void BeginItem(std::size_t) override { m_stack.push_back(&Top().emplace_back()); }
    void EndItem() override { m_stack.pop_back(); }
    bool BeginField(std::string_view name) override
    {
        m_stack.push_back(&Top()[std::string(name)]);
        return true;
    }
    void EndField() override { m_stack.pop_back(); }
    void Fail(std::string_view reason) const override { throw ObjectFileError(std::string(reason)); }

    Json WriteFields(Object& object, bool namesType)
    {
        Json json = Json::object();
        WriteId(json, object);
        if (namesType)
            json["type"] = object.GetType().Name();
        m_stack.push_back(&json);
        object.GetType().VisitFields(*this, dynamic_cast<void*>(&object));
        m_stack.pop_back();
        return json;
    }

    Json WriteObject(GameObject& object)
    {
        Json json;
        WriteId(json, object);
        json["name"] = object.Name();
        if (!object.ActiveSelf())
            json["active"] = false;
        if (object.m_layer != 0)
            json["layer"] = object.m_layer;
        if (object.m_hideFlags != HideFlags::None)
            json["hideFlags"] = int(object.m_hideFlags);
        Transform& transform = object.GetTransform();
        json["transform"] = WriteFields(transform, &transform.GetType() != &Type::Of<Transform>());
        for (Component* component : object.Components().subspan(1))
        {
            Json fields = WriteFields(*component, true);
            if (!component->Enabled())
                fields["enabled"] = false;
            json["components"].push_back(std::move(fields));
        }
        for (Transform* child : transform.Children())
            if (!NeverSaved(child->GetGameObject()))
                json["children"].push_back(WriteObject(child->GetGameObject()));
        return json;
    }

    static bool NeverSaved(const GameObject& object)
    {
        return (int(object.m_hideFlags) & int(HideFlags::NeverSaved)) != 0;
    }

    void RemoveUnusedIds(Json& json) const
    {
        if (json.is_object() && json.contains("id") && !m_usedIds.contains(json["id"].get<int>()))
            json.erase("id");
        for (const char* part : {"transform", "components", "children", "objects"})
            if (json.is_object() && json.contains(part))
                RemoveUnusedIds(json[part]);
        if (json.is_array())
            for (Json& item : json)
                RemoveUnusedIds(item);
    }

private:
    Json& Top() { return *m_stack.back(); }
    void AddId(const Object& object) { m_ids.emplace(&object, int(m_ids.size()) + 1); }
    void WriteId(Json& json, const Object& object) const
    {
        if (const auto id = m_ids.find(&object); id != m_ids.end())
            json["id"] = id->second;
    }

    std::unordered_map<const Object*, int> m_ids;
    std::set<int> m_usedIds;
    std::vector<Json*> m_stack;
};

} // namespace

struct ObjectFile::Parsed
{
    Json m_root;
};

ObjectFile::ObjectFile(std::string path, std::string_view text) : m_path(std::move(path))
{
    try
    {
        m_parsed = std::make_unique<Parsed>(Json::parse(text, nullptr, true, true));
    }
    catch (const Json::exception& error)
    {
        throw ObjectFileError(m_path + ": " + error.what());
    }
}

ObjectFile::~ObjectFile() = default;
ObjectFile::ObjectFile(ObjectFile&&) noexcept = default;

void ObjectFile::Load(Contents& contents) const
{
    Reader reader(m_path, contents, m_parsed->m_root);
    Loader(reader, contents).Load();
}

std::string WriteObjectFile(std::span<GameObject* const> roots)
{
    Writer writer(roots);
    Json json;
    json["objects"] = Json::array();
    for (GameObject* root : roots)
        if (!Writer::NeverSaved(*root))
            json["objects"].push_back(writer.WriteObject(*root));
    writer.RemoveUnusedIds(json);
    return json.dump(4) + "\n";
}

std::string WriteObjectFile(Asset& asset)
{
    Json json;
    json["asset"] = Writer({}).WriteFields(asset, true);
    return json.dump(4) + "\n";
}

} // namespace Engine
