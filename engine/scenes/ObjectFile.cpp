#include "engine/scenes/ObjectFile.h"

#include "engine/json/JsonRecords.h"
#include "engine/objects/Component.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Transform.h"
#include "engine/objects/Values.h"
#include "engine/scenes/Assets.h"
#include "engine/scenes/IPalette.h"
#include "engine/text/Format.h"

#include <set>
#include <unordered_map>

namespace Engine
{

namespace
{

// ---- Reading -------------------------------------------------------------------------------------------------------

// Makes the objects that a file's values stand for, or takes them from elsewhere.
class Reader : public JsonRecordReader
{
public:
    Reader(const std::string& path, ObjectFile::Contents& contents, const JsonValue& root)
        : JsonRecordReader(root, true),
          m_path(path),
          m_contents(contents)
    {
    }

    using JsonRecordReader::Value;
    void Value(Ref<Object>& value, const Type& type) override
    {
        value = nullptr;
        if (Top().IsNull())
            return;
        std::string name;
        Value(name);
        value = Assets::As(Resolve(name), type);
        if (!value)
            Fail("'" + name + "' refers to no " + std::string(type.Name()));
    }
    // A name may stand for a colour's four numbers.
    std::size_t ListSize(std::size_t size) override
    {
        if (const auto* name = Top().As<std::string>(); name && size == 4)
        {
            const Colour colour = FindColour(*name);
            m_colour = JsonList{colour.r, colour.g, colour.b, colour.a};
            m_frames.back().m_value = &m_colour;
        }
        return JsonRecordReader::ListSize(size);
    }
    [[noreturn]] void Fail(std::string_view reason) const override
    {
        throw ObjectFileError(m_path + ": " + Place() + ": " + std::string(reason));
    }

    template<class T>
    T Get(std::string_view name, T fallback)
    {
        Field(name, fallback);
        return fallback;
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
        const std::string name = Get<std::string>("type", fallback ? std::string(fallback->Name()) : "");
        const Type* type = Type::Find(name);
        if (!type || !type->IsA(required) || type->IsAbstract())
            Fail("'" + name + "' is no " + std::string(required.Name()) + " that can be made");
        return *type;
    }

    // Empty for what has none.
    std::string ReadId()
    {
        std::string id;
        if (!BeginField("id"))
            return id;
        if (Top().Kind() == JsonKind::Integer)
            id = std::to_string(*Top().As<std::int64_t>());
        else
            Value(id);
        if (m_contents.Find(id))
            Fail("'" + id + "' is taken");
        EndField();
        return id;
    }

    // The object's fields stand here. They are read when all objects are made, since they may refer to any of them.
    void ReadFieldsLater(Object& object)
    {
        m_later.push_back({&object, m_frames});
        m_frames.back().m_isChecked = false;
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
    using JsonRecordReader::CheckFields;

private:
    struct Later
    {
        Object* m_object;
        std::vector<Frame> m_frames;
    };

    Object* Resolve(std::string_view name) const
    {
        const std::size_t hash = name.find('#');
        if (hash == std::string_view::npos)
            return Assets::Current().Load(name);
        const std::string_view id = name.substr(hash + 1);
        return hash > 0 ? Assets::Current().Load(name.substr(0, hash), id) : m_contents.Find(id);
    }

    Colour FindColour(std::string_view name) const
    {
        const auto* palette = dynamic_cast<const IPalette*>(Assets::Current().Load(IPalette::Path));
        const Colour* colour = palette ? palette->FindColour(name) : nullptr;
        if (!colour)
            Fail("'" + std::string(name) + "' is no colour of " + std::string(IPalette::Path));
        return *colour;
    }

    const std::string& m_path;
    ObjectFile::Contents& m_contents;
    std::vector<Later> m_later;
    JsonValue m_colour; // The one that was named last.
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
            m_contents.m_asset->SetName(m_reader.Get<std::string>("name", ""));
            m_reader.ReadFieldsLater(*m_contents.m_asset);
            m_reader.EndField();
        }
        m_reader.ForEach("objects", [this] { m_contents.m_roots.push_back(&LoadObject()); });
        m_reader.CheckFields();
        m_reader.ReadLaterFields();
    }

private:
    // A part of a copied template is there already. Other children have a transform of their parent's kind.
    GameObject& LoadObject(GameObject* existing = nullptr, const Type* transformType = &Type::Of<Transform>())
    {
        if (const std::string path = m_reader.Get<std::string>("template", ""); !path.empty())
        {
            const auto* original = dynamic_cast<const GameObject*>(Assets::Current().Load(path));
            if (!original)
                m_reader.Fail("there is no template '" + path + "'");
            existing = &CopyDetached(*original);
        }
        if (existing)
            transformType = &existing->GetTransform().GetType();
        const bool hasTransform = m_reader.BeginField("transform");
        if (hasTransform)
            transformType = &m_reader.ReadType(Type::Of<Transform>(), transformType);

        GameObject& object = existing ? *existing : GameObject::CreateDetached("", *transformType);
        if (hasTransform)
        {
            LoadComponent(object.GetTransform());
            m_reader.EndField();
        }
        LoadId(object);
        object.SetName(m_reader.Get("name", object.Name()));
        object.m_layer = m_reader.Get("layer", object.m_layer);
        object.m_hideFlags = m_reader.Get("hideFlags", object.m_hideFlags);
        object.SetActive(m_reader.Get("active", object.ActiveSelf()));
        m_reader.ForEach("components", [&] { LoadComponent(FindOrAdd(object, existing != nullptr)); });
        m_reader.ForEach("children", [&] { LoadChild(object, existing != nullptr); });
        return object;
    }

    Component& FindOrAdd(GameObject& object, bool isCopy)
    {
        const Type& type = m_reader.ReadType(Type::Of<Component>());
        for (Component* component : object.Components())
            if (isCopy && &component->GetType() == &type)
                return *component;
        return object.AddComponent(type);
    }

    void LoadChild(GameObject& parent, bool isCopy)
    {
        const std::string name = m_reader.Get<std::string>("name", "");
        for (const Transform* child : parent.GetTransform().Children())
            if (isCopy && child->Name() == name)
            {
                LoadObject(&child->GetGameObject());
                return;
            }
        LoadObject(nullptr, &parent.GetTransform().GetType()).Place(parent.GetTransform());
    }

    void LoadComponent(Component& component)
    {
        LoadId(component);
        component.SetEnabled(m_reader.Get("enabled", component.Enabled()));
        m_reader.ReadFieldsLater(component);
    }

    void LoadId(Object& object)
    {
        if (std::string id = m_reader.ReadId(); !id.empty())
            m_contents.m_ids.emplace_back(std::move(id), &object);
    }

    Reader& m_reader;
    ObjectFile::Contents& m_contents;
};

// ---- Writing -------------------------------------------------------------------------------------------------------

// What the written objects are called within their file. Only those that something refers to get an id.
struct Ids
{
    std::unordered_map<const Object*, int> m_all;
    std::set<int> m_used;
};

class FieldWriter : public JsonRecordWriter
{
public:
    FieldWriter(JsonValue& fields, Ids& ids) : JsonRecordWriter(fields), m_ids(ids) {}

    using JsonRecordWriter::Value;
    void Value(Ref<Object>& value, const Type&) override
    {
        const Object* object = value.Get();
        if (!object)
            return;
        if (const auto id = m_ids.m_all.find(object); id != m_ids.m_all.end())
        {
            m_ids.m_used.insert(id->second);
            Top() = Format("#{0}", id->second);
        }
        else if (const auto path = Assets::Current().PathOf(*object))
            Top() = *path;
    }
    [[noreturn]] void Fail(std::string_view reason) const override { throw ObjectFileError(std::string(reason)); }

private:
    Ids& m_ids;
};

class Writer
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
        WriteObjects(roots); // Finds out which ids are used.
        return WriteObjects(roots);
    }

    JsonDictionary WriteFields(Object& object, bool namesType)
    {
        JsonDictionary begun;
        WriteId(begun, object);
        if (namesType)
            begun["type"] = object.GetType().Name();
        JsonValue fields = std::move(begun);
        FieldWriter writer(fields, m_ids);
        object.GetType().VisitFields(writer, dynamic_cast<void*>(&object));
        return std::move(*fields.As<JsonDictionary>());
    }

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
        const Type& expected = transform.Parent() ? transform.Parent()->GetType() : Type::Of<Transform>();
        const bool isPlain = &transform.GetType() == &Type::Of<Transform>();
        written["transform"] = WriteFields(transform, !isPlain || &expected != &transform.GetType());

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

    void AddId(const Object& object) { m_ids.m_all.emplace(&object, int(m_ids.m_all.size()) + 1); }
    void WriteId(JsonDictionary& fields, const Object& object) const
    {
        const auto id = m_ids.m_all.find(&object);
        if (id != m_ids.m_all.end() && m_ids.m_used.contains(id->second))
            fields["id"] = id->second;
    }

    Ids m_ids;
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

Object* ObjectFile::Contents::Find(std::string_view id) const
{
    const auto found = std::ranges::find(m_ids, id, &std::pair<std::string, Object*>::first);
    return found == m_ids.end() ? nullptr : found->second;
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
