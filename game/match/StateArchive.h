#pragma once

#include "game/match/PlayerInput.h"

// A saved record lists its fields once, for both directions:
//
//     archive("total strokes", ball.m_totalStrokes);
//
// Records come from other peers, too: a number that its enumeration doesn't have fails with a std::out_of_range.
namespace Game
{

class StateWriter
{
public:
    explicit StateWriter(ByteWriter& writer, Rollback::TextForm texts = Rollback::TextForm::TwoBytes)
        : m_writer(writer),
          m_texts(texts)
    {
    }

    // Fields from now on belong to the item of that index; -1 for none.
    void Item(int index) { m_item = index; }

    template<Rollback::ByteValue T>
    void operator()(const char* name, const T& value)
    {
        m_writer.Field(name, m_item);
        m_writer.Write(value);
    }
    void operator()(const char* name, const std::string& text)
    {
        m_writer.Field(name, m_item);
        m_writer.WriteText(text, m_texts);
    }

private:
    ByteWriter& m_writer;
    Rollback::TextForm m_texts;
    int m_item = -1;
};

class StateReader
{
public:
    explicit StateReader(ByteReader& reader, Rollback::TextForm texts = Rollback::TextForm::TwoBytes)
        : m_reader(reader),
          m_texts(texts)
    {
    }

    void Item(int) {}

    template<Rollback::ByteValue T>
    void operator()(const char* name, T& value)
    {
        value = m_reader.Read<T>();
        if constexpr (std::is_enum_v<T>)
            if (!Engine::HasName(value))
                throw std::out_of_range(name);
    }
    void operator()(const char*, std::string& text) { m_reader.ReadText(text, m_texts); }

private:
    ByteReader& m_reader;
    Rollback::TextForm m_texts;
};

} // namespace Game
