#include "engine/scenes/ObjectFile.h"

#include "engine/json/JSON.h"
#include "engine/objects/Component.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/text/Format.h"

#include <charconv>
#include <set>
#include <unordered_map>

namespace Engine
{

namespace
{

// ---- Reading -------------------------------------------------------------------------------------------------------

// Walks through a file's values beside the objects that take them. It always knows where it is, for errors, and which
// fields nobody asked for, which are misspelt then.
class Reader : public Archive
{
public:
    Reader(const std::string& path, ObjectFile::Contents& contents, const JsonValue& root)
        : m_path(path),
          m_contents(contents),
          m_frames{{&root, {}}}
    {
    }

    bool IsReading() const override { return true; }
    void Value(bool& value) override { value = Get<bool>("true or false"); }
    void Value(std::int64_t& value) override
    {
        value = Get<std::int64_t>("a whole number");
        if (Top().Kind() != JsonKind::Integer)
            Fail("expected a whole number");
    }
    void Value(float& value) override { value = Get<float>("a number"); }
    void Value(double& value) override { value = Get<double>("a number"); }
    void Value(std::string& value) override { value = Get<std::string>("a text"); }
    void Value(Ref<Object>& value, const Type& type) override
    {
        if (Top().IsNull())
        {
            value = nullptr;
            return;
        }
        const std::string& name = Get<std::string>("a reference or null");
        value = Assets::As(Resolve(name), type);
        if (!value)
            Fail("'" + name + "' refers to no " + std::string(type.Name()));
    }

    std::size_t ListSize(std::size_t) override { return Get<JsonList>("a list").size(); }
    void BeginItem(std::size_t index) override { Enter((*Top().As<JsonList>())[index], Format("[{0}]", index)); }
    void EndItem() override { Leave(); }
    bool BeginField(std::string_view name) override
    {
        const JsonValue* value = Get<JsonDictionary>("fields in braces").Find(name);
        m_frames.back().m_known.emplace(name);
        if (value)
            Enter(*value, Format(".{0}", name));
        return value != nullptr;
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
        const auto* fields = Top().As<JsonDictionary>();
        if (!fields || !m_frames.back().m_isRead)
            return;
        for (const auto& [name, value] : *fields)
            if (!m_frames.back().m_known.contains(name))
                Fail("unknown field '" + name + "'");
    }

private:
    struct Frame
    {
        const JsonValue* m_value;
        std::string m_name;
        std::set<std::string, std::less<>> m_known = {};
        bool m_isRead = true;
    };

    struct Later
    {
        Object* m_object;
        std::vector<Frame> m_frames;
    };

    const JsonValue& Top() const { return *m_frames.back().m_value; }
    void Enter(const JsonValue& value, std::string name) { m_frames.push_back({&value, std::move(name)}); }
    void Leave()
    {
        CheckFields();
        m_frames.pop_back();
    }

    template<class T>
    std::conditional_t<JsonHeld<T>, const T&, T> Get(const char* kind) const
    {
        const auto value = Top().As<T>();
        if (!value)
            Fail(std::string("expected ") + kind);
        return *value;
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

class Writer : public Archive
{
public:
    JsonList WriteTrees(std::span<GameObject* const> roots)
    {
        for (const GameObject* root : roots)
            root->VisitTree(
                [this](const GameObject& object)
                {
                    AddId(object);
                    for (const Component* component : object.Components())
                        AddId(*component);
                    return true;
                });
        WriteObjects(roots); // Finds out what is referred to. Only that gets its id written then.
        return WriteObjects(roots);
    }

    JsonDictionary WriteFields(Object& object, bool namesType)
    {
        JsonDictionary begun;
        WriteId(begun, object);
        if (namesType)
            begun["type"] = object.GetType().Name();
        JsonValue fields = std::move(begun);
        m_stack.push_back(&fields);
        object.GetType().VisitFields(*this, dynamic_cast<void*>(&object));
        m_stack.pop_back();
        return std::move(*fields.As<JsonDictionary>());
    }

    bool IsReading() const override { return false; }
    void Value(bool& value) override { Top() = value; }
    void Value(std::int64_t& value) override { Top() = value; }
    void Value(float& value) override { Top() = value; }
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
        Top() = JsonList();
        return size;
    }
    void BeginItem(std::size_t) override { m_stack.push_back(&Top().As<JsonList>()->emplace_back()); }
    void EndItem() override { m_stack.pop_back(); }
    bool BeginField(std::string_view name) override
    {
        if (Top().IsNull())
            Top() = JsonDictionary();
        m_stack.push_back(&(*Top().As<JsonDictionary>())[std::string(name)]);
        return true;
    }
    void EndField() override { m_stack.pop_back(); }
    void Fail(std::string_view reason) const override { throw ObjectFileError(std::string(reason)); }

private:
    JsonList WriteObjects(std::span<GameObject* const> objects)
    {
        JsonList written;
        for (GameObject* object : objects)
            if ((int(object->m_hideFlags) & int(HideFlags::NeverSaved)) == 0)
                written.push_back(WriteObject(*object));
        return written;
    }

    JsonDictionary WriteObject(GameObject& object)
    {
        JsonDictionary written;
        WriteId(written, object);
        written["name"] = object.Name();
        if (!object.ActiveSelf())
            written["active"] = false;
        if (object.m_layer != 0)
            written["layer"] = object.m_layer;
        if (object.m_hideFlags != HideFlags::None)
            written["hideFlags"] = int(object.m_hideFlags);
        Transform& transform = object.GetTransform();
        written["transform"] = WriteFields(transform, &transform.GetType() != &Type::Of<Transform>());

        JsonList components;
        for (Component* component : object.Components().subspan(1))
        {
            JsonDictionary fields = WriteFields(*component, true);
            if (!component->Enabled())
                fields["enabled"] = false;
            components.push_back(std::move(fields));
        }
        if (!components.empty())
            written["components"] = std::move(components);

        std::vector<GameObject*> children;
        for (const Transform* child : transform.Children())
            children.push_back(&child->GetGameObject());
        if (JsonList list = WriteObjects(children); !list.empty())
            written["children"] = std::move(list);
        return written;
    }

    JsonValue& Top() { return *m_stack.back(); }
    void AddId(const Object& object) { m_ids.emplace(&object, int(m_ids.size()) + 1); }
    void WriteId(JsonDictionary& fields, const Object& object) const
    {
        if (const auto id = m_ids.find(&object); id != m_ids.end() && m_usedIds.contains(id->second))
            fields["id"] = id->second;
    }

    std::unordered_map<const Object*, int> m_ids;
    std::set<int> m_usedIds;
    std::vector<JsonValue*> m_stack;
};

std::string ToText(const char* part, JsonValue value)
{
    return JSON::Serialise(JsonDictionary{{part, std::move(value)}}, {.m_applyFormatting = true}) + "\n";
}

} // namespace

ObjectFile::ObjectFile(std::string path, std::string_view text) : m_path(std::move(path))
{
    try
    {
        m_root = JSON::Parse(text);
    }
    catch (const JsonError& error)
    {
        throw ObjectFileError(m_path + ": " + error.what());
    }
}

void ObjectFile::Load(Contents& contents) const
{
    Reader reader(m_path, contents, m_root);
    Loader(reader, contents).Load();
}

std::string WriteObjectFile(std::span<GameObject* const> roots)
{
    return ToText("objects", Writer().WriteTrees(roots));
}

std::string WriteObjectFile(Asset& asset)
{
    return ToText("asset", Writer().WriteFields(asset, true));
}

} // namespace Engine
