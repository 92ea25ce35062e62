#pragma once

#include "engine/json/JSON.h"
#include "engine/objects/Archive.h"

#include <vector>

namespace Engine
{

// Records as JSON: an object with the fields that the record's Visit function names, in its order. See Archive.h.
//
// Sources that call them include Values.h, as those with Visit functions do.
template<class T>
JsonValue ToJson(const T& record);

// Forgives what others may have written: unknown fields don't matter, one of another kind counts as left out, and so
// does a list's item that is no record. What the record can't do without, or can't hold, is a JsonError that names the
// place.
template<class T>
T FromJson(const JsonValue& value);

class JsonRecordWriter : public Archive
{
public:
    explicit JsonRecordWriter(JsonValue& root) : m_stack{&root} {}

    bool IsReading() const override { return false; }
    void Value(bool& value) override { Top() = value; }
    void Value(std::int64_t& value) override { Top() = value; }
    void Value(float& value) override { Top() = value; }
    void Value(double& value) override { Top() = value; }
    void Value(std::string& value) override { Top() = value; }
    void Value(Ref<Object>& value, const Type& type) override;
    std::size_t ListSize(std::size_t size) override;
    void BeginItem(std::size_t index) override;
    bool EndItem() override { return EndField(); }
    bool BeginField(std::string_view name) override;
    bool EndField() override;
    [[noreturn]] void Fail(std::string_view reason) const override;

protected:
    JsonValue& Top() { return *m_stack.back(); }

private:
    std::vector<JsonValue*> m_stack;
};

class JsonRecordReader : public Archive
{
public:
    // With people's files, nothing is forgiven.
    explicit JsonRecordReader(const JsonValue& root, bool isStrict = false) : m_frames{{&root}}, m_isStrict(isStrict) {}

    bool IsReading() const override { return true; }
    void Value(bool& value) override;
    void Value(std::int64_t& value) override;
    void Value(float& value) override;
    void Value(double& value) override;
    void Value(std::string& value) override;
    void Value(Ref<Object>& value, const Type& type) override;
    std::size_t ListSize(std::size_t size) override;
    void BeginItem(std::size_t index) override;
    bool EndItem() override;
    bool BeginField(std::string_view name) override;
    bool EndField() override;
    [[noreturn]] void Fail(std::string_view reason) const override;

protected:
    // A value on the way from the root to the current one.
    struct Frame
    {
        const JsonValue* m_value;
        std::string_view m_name = {}; // Of the field; a list's item has its index.
        std::size_t m_index = 0;
        bool m_isOther = false;  // It isn't what was asked for.
        bool m_isChecked = true; // For fields that nobody asked for.
        std::vector<std::string> m_known = {};
    };

    const JsonValue& Top() const { return *m_frames.back().m_value; }
    // "objects[2].transform"
    std::string Place() const;
    // Strict readers fail when a field stands here that nobody asked for.
    void CheckFields() const;

    std::vector<Frame> m_frames;

private:
    template<class T>
    void Read(T& value, std::string_view expected);
    // Strict readers fail.
    void NoteOther(std::string_view expected);

    bool m_isStrict;
};

template<class T>
JsonValue ToJson(const T& record)
{
    JsonValue value;
    JsonRecordWriter writer(value);
    VisitValue(writer, const_cast<T&>(record)); // Writing changes nothing.
    return value;
}

template<class T>
T FromJson(const JsonValue& value)
{
    T record;
    JsonRecordReader reader(value);
    VisitValue(reader, record);
    return record;
}

} // namespace Engine
