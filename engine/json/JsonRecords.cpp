/*
 * Builds JSON values from records and fills records from them, driven by calls for each value,
 * list, item and field. Both directions keep a stack whose top is the value being worked on: Begin
 * calls push, End calls pop, and the calls between act on the top. On a value of another kind, the
 * lenient reader marks its top frame, which the End call then reports, while the strict one throws
 * at once with the place.
 */
#include "engine/json/JsonRecords.h"

#include "engine/diagnostics/Console.h"

namespace Engine
{

// ---- Writing -------------------------------------------------------------------------------------------------------

void JsonRecordWriter::Value(Ref<Object>&, const Type&)
{
    Fail("only files of objects hold references");
}

std::size_t JsonRecordWriter::ListSize(std::size_t size)
{
    // Set even for size 0, so that an empty list isn't left as null.
    Top() = JsonList();
    return size;
}

void JsonRecordWriter::BeginItem(std::size_t)
{
    // Items are appended whatever their index, so they must come in order. The pointer holds
    // because this list grows again only after the item is popped.
    m_stack.push_back(&Top().As<JsonList>()->emplace_back());
}

bool JsonRecordWriter::BeginField(std::string_view name)
{
    // The first field makes the dictionary; a record that names no fields stays null.
    if (Top().IsNull())
        Top() = JsonDictionary();
    m_stack.push_back(&(*Top().As<JsonDictionary>())[std::string(name)]);
    return true;
}

bool JsonRecordWriter::EndField()
{
    m_stack.pop_back();
    return true;
}

void JsonRecordWriter::Fail(std::string_view reason) const
{
    throw JsonError(std::string(reason));
}

// ---- Reading -------------------------------------------------------------------------------------------------------

template<class T>
void JsonRecordReader::Read(T& value, std::string_view expected)
{
    try
    {
        // A value of another kind leaves the target as it was.
        if (const auto read = Top().As<T>())
            value = *read;
        else
            NoteOther(expected);
    }
    catch (const std::overflow_error&)
    {
        Fail("the number is out of range");
    }
}

void JsonRecordReader::Value(bool& value)
{
    Read(value, "true or false");
}
void JsonRecordReader::Value(float& value)
{
    Read(value, "a number");
}
void JsonRecordReader::Value(double& value)
{
    Read(value, "a number");
}
void JsonRecordReader::Value(std::string& value)
{
    Read(value, "a text");
}
void JsonRecordReader::Value(std::int64_t& value)
{
    // Goes by the kind, not the number: a Double of 2.0 fails here, while lenient reading even
    // takes 2.5, as 2.
    if (m_isStrict && Top().Kind() != JsonKind::Integer)
        Fail("expected a whole number");
    Read(value, "a whole number");
}

void JsonRecordReader::Value(Ref<Object>&, const Type&)
{
    Fail("only files of objects hold references");
}

std::size_t JsonRecordReader::ListSize(std::size_t)
{
    if (const auto* list = Top().As<JsonList>())
        return list->size();
    NoteOther("a list");
    return 0;
}

void JsonRecordReader::BeginItem(std::size_t index)
{
    // The top must be a list that holds this index, as ListSize reported it.
    m_frames.push_back({.m_value = &(*Top().As<JsonList>())[index], .m_index = index});
}

bool JsonRecordReader::EndItem()
{
    // Read first, since EndField pops the frame.
    const JsonKind kind = Top().Kind();
    const bool isItem = EndField();
    if (!isItem)
        Console::Current().Error(Format("Unknown type: {0}", kind));
    return isItem;
}

bool JsonRecordReader::BeginField(std::string_view name)
{
    const auto* fields = Top().As<JsonDictionary>();
    if (!fields)
        NoteOther("fields in braces");
    // Noted on the parent before the push below changes the top, and also when the field is
    // missing.
    if (m_isStrict)
        m_frames.back().m_known.emplace_back(name);
    // A missing field pushes no frame, so EndField may follow only when this returns true.
    const JsonValue* value = fields ? fields->Find(name) : nullptr;
    if (value)
        m_frames.push_back({.m_value = value, .m_name = name});
    return value != nullptr;
}

bool JsonRecordReader::EndField()
{
    // Needs the frame that is popped below.
    CheckFields();
    const bool isOther = m_frames.back().m_isOther;
    m_frames.pop_back();
    return !isOther;
}

void JsonRecordReader::CheckFields() const
{
    const auto* fields = m_isStrict && m_frames.back().m_isChecked ? Top().As<JsonDictionary>() : nullptr;
    if (!fields)
        return;
    for (const auto& [name, value] : *fields)
        if (std::ranges::find(m_frames.back().m_known, name) == m_frames.back().m_known.end())
            Fail("unknown field '" + name + "'");
}

void JsonRecordReader::NoteOther(std::string_view expected)
{
    if (m_isStrict)
        Fail(Format("expected {0}", expected));
    m_frames.back().m_isOther = true;
}

std::string JsonRecordReader::Place() const
{
    std::string place;
    // The first frame is the root, which has neither name nor index.
    for (const Frame& frame : std::span(m_frames).subspan(1))
    {
        if (frame.m_name.empty())
            AppendFormat(place, "[{0}]", frame.m_index);
        else
            place.append(place.empty() ? "" : ".").append(frame.m_name);
    }
    return place;
}

void JsonRecordReader::Fail(std::string_view reason) const
{
    const std::string place = Place();
    throw JsonError((place.empty() ? "" : place + ": ") + std::string(reason));
}

} // namespace Engine
