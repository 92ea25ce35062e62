#pragma once

#include "engine/json/JsonValue.h"
#include "engine/time/DateTime.h"

#include <stdexcept>

namespace Game
{

class DataSerialisation;

// A record that is kept as JSON. It names each field with its key once, in the order of the JSON text; the same lines
// write the record and read it:
//
//     void ChestInstance::ProcessData(DataSerialisation& data)
//     {
//         data.ProcessValue("T", m_tracker);
//         data.ProcessValue("ID", m_chestID);
//         data.ProcessValue("AD", m_totalAdsWatched);
//     }
template<class T>
concept IDeserialisable = std::default_initializable<T> && requires(T record, DataSerialisation& data)
{
    record.ProcessData(data);
};

class DataSerialisation
{
public:
    // "{}" stands for no record. Reading a text that holds no object gives none too.
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const T& record);
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const std::optional<T>& record);
    template<IDeserialisable T>
    static std::optional<T> DeserializeJSON(std::string_view json);

    // None for a text that holds no list. Items that are no objects are reported and left out.
    template<IDeserialisable T>
    static std::string SerialiseToJSON(const std::vector<T>& records);
    template<IDeserialisable T>
    static std::optional<std::vector<T>> DeserializeJSONToList(std::string_view json);

    // The steps between records and texts, for data that is already read or that holds more than the record.
    template<IDeserialisable T>
    static Engine::JsonDictionary Export(const T& record);
    template<IDeserialisable T>
    static void Import(T& record, const Engine::JsonDictionary& data);
    static std::optional<Engine::JsonDictionary> Deserialise(std::string_view json);

    // For a record that keeps a value in another form than its field.
    bool IsExporting() const { return m_exported; }

    // Numbers, texts and booleans. Reading sets what is missing or of another kind to the fallback; a number that the
    // field can't hold is a std::overflow_error.
    template<class T>
    requires std::is_arithmetic_v<T> || std::same_as<T, std::string>
    void ProcessValue(std::string_view key, T& value, std::type_identity_t<T> fallback = {});

    // A moment is kept as its ticks, without its kind.
    void ProcessValue(std::string_view key, Engine::DateTime& value);

    // By name. Reading leaves the field as it is when the key is missing or the number in its place is no value of the
    // enumeration; an unknown name is a std::invalid_argument.
    template<Engine::NamedEnum T>
    void ProcessValue(std::string_view key, T& value);

    // Records within the record need their key: a missing one is a std::out_of_range.
    template<IDeserialisable T>
    void ProcessValue(std::string_view key, T& record);
    template<IDeserialisable T>
    void ProcessValue(std::string_view key, std::vector<T>& records);

private:
    explicit DataSerialisation(Engine::JsonDictionary* exported) : m_exported(exported) {}
    explicit DataSerialisation(const Engine::JsonDictionary* imported) : m_imported(imported) {}

    template<IDeserialisable T>
    static T Create(const Engine::JsonDictionary& data);
    template<IDeserialisable T>
    static Engine::JsonList ExportList(const std::vector<T>& records);
    template<IDeserialisable T>
    static std::vector<T> ImportList(const Engine::JsonList& list);

    static Engine::JsonValue Parse(std::string_view json);
    static std::string ToJSON(const Engine::JsonValue& value);
    static std::string_view Trim(std::string_view text);
    static void ReportUnknown(const Engine::JsonValue& item);

    // One of them, by the direction.
    Engine::JsonDictionary* m_exported = nullptr;
    const Engine::JsonDictionary* m_imported = nullptr;
};

template<IDeserialisable T>
std::string DataSerialisation::SerialiseToJSON(const T& record)
{
    return ToJSON(Export(record));
}

template<IDeserialisable T>
std::string DataSerialisation::SerialiseToJSON(const std::optional<T>& record)
{
    return record ? SerialiseToJSON(*record) : "{}";
}

template<IDeserialisable T>
std::optional<T> DataSerialisation::DeserializeJSON(std::string_view json)
{
    const std::optional<Engine::JsonDictionary> data = Deserialise(json);
    return data && !data->Empty() ? std::optional(Create<T>(*data)) : std::nullopt;
}

template<IDeserialisable T>
std::string DataSerialisation::SerialiseToJSON(const std::vector<T>& records)
{
    return ToJSON(ExportList(records));
}

template<IDeserialisable T>
std::optional<std::vector<T>> DataSerialisation::DeserializeJSONToList(std::string_view json)
{
    const Engine::JsonValue value = Parse(json);
    const auto* list = value.As<Engine::JsonList>();
    return list ? std::optional(ImportList<T>(*list)) : std::nullopt;
}

template<IDeserialisable T>
Engine::JsonDictionary DataSerialisation::Export(const T& record)
{
    Engine::JsonDictionary exported;
    DataSerialisation data(&exported);
    const_cast<T&>(record).ProcessData(data); // Exporting reads the fields only.
    return exported;
}

template<IDeserialisable T>
void DataSerialisation::Import(T& record, const Engine::JsonDictionary& imported)
{
    DataSerialisation data(&imported);
    record.ProcessData(data);
}

template<IDeserialisable T>
T DataSerialisation::Create(const Engine::JsonDictionary& data)
{
    T record;
    Import(record, data);
    return record;
}

template<IDeserialisable T>
Engine::JsonList DataSerialisation::ExportList(const std::vector<T>& records)
{
    Engine::JsonList list;
    for (const T& record : records)
        list.push_back(Export(record));
    return list;
}

template<IDeserialisable T>
std::vector<T> DataSerialisation::ImportList(const Engine::JsonList& list)
{
    std::vector<T> records;
    for (const Engine::JsonValue& item : list)
    {
        if (const auto* data = item.As<Engine::JsonDictionary>())
            records.push_back(Create<T>(*data));
        else
            ReportUnknown(item);
    }
    return records;
}

template<class T>
requires std::is_arithmetic_v<T> || std::same_as<T, std::string>
void DataSerialisation::ProcessValue(std::string_view key, T& value, std::type_identity_t<T> fallback)
{
    if (m_exported)
        (*m_exported)[std::string(key)] = value;
    else
        value = m_imported->Get<T>(key, std::move(fallback));
}

template<Engine::NamedEnum T>
void DataSerialisation::ProcessValue(std::string_view key, T& value)
{
    if (m_exported)
    {
        (*m_exported)[std::string(key)] = Engine::EnumToText(value);
        return;
    }
    const auto* text = m_imported->Find<std::string>(key);
    if (!text)
        return;
    const std::optional<T> read = Engine::EnumFromText<T>(Trim(*text));
    if (!read)
        throw std::invalid_argument("Unknown name '" + *text + "' under " + std::string(key));
    if (Engine::HasName(*read))
        value = *read;
}

template<IDeserialisable T>
void DataSerialisation::ProcessValue(std::string_view key, T& record)
{
    if (m_exported)
    {
        (*m_exported)[std::string(key)] = Export(record);
        return;
    }
    const auto* data = m_imported->At(key).As<Engine::JsonDictionary>();
    record = data ? Create<T>(*data) : T();
}

template<IDeserialisable T>
void DataSerialisation::ProcessValue(std::string_view key, std::vector<T>& records)
{
    if (m_exported)
    {
        (*m_exported)[std::string(key)] = ExportList(records);
        return;
    }
    const auto* list = m_imported->At(key).As<Engine::JsonList>();
    records = list ? ImportList<T>(*list) : std::vector<T>();
}

} // namespace Game
