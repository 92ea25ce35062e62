#pragma once

#include "packages/core/keyvaluesave/KVSDictionary.h"

#include <concepts>
#include <cstdint>
#include <memory>
#include <span>
#include <typeinfo>
#include <vector>

namespace Core
{

// A part of a save that is written and read as a whole.
class IKVSChunk
{
public:
    virtual ~IKVSChunk() = default;

    // Encodes the content again only if it changed, or when forced, and clears the modified mark then. Unchanged data
    // stays the very bytes that were loaded.
    virtual const std::vector<std::uint8_t>& ToBytes(bool forceReserialize) = 0;

    // Replaces the content. Bytes that can't be read raise an exception and change nothing.
    virtual void Load(std::span<const std::uint8_t> data) = 0;

    virtual bool IsModified() const = 0;
    virtual void SetIsModified(bool modified) = 0;
};

// A chunk of typed values.
class KVSChunk : public IKVSChunk
{
public:
    KVSDictionary& Data() { return m_data; }
    const KVSDictionary& Data() const { return m_data; }

    const std::vector<std::uint8_t>& ToBytes(bool forceReserialize) override;
    void Load(std::span<const std::uint8_t> data) override;
    bool IsModified() const override { return m_data.IsModified(); }
    void SetIsModified(bool modified) override { m_data.SetIsModified(modified); }

private:
    KVSDictionary m_data;
    std::vector<std::uint8_t> m_lastSerialized; // Empty until it is needed: no content encodes to nothing.
};

// A chunk in a format of its own. Its bytes are carried along unread until someone asks for them by a parser class.
class KVSCustomChunk : public IKVSChunk
{
public:
    const std::vector<std::uint8_t>& ToBytes(bool forceReserialize) override;
    void Load(std::span<const std::uint8_t> data) override;
    bool IsModified() const override { return m_customParser && m_customParser->IsModified(); }
    void SetIsModified(bool modified) override;

    // The chunk's content as a T, which it stays from then on.
    template<std::derived_from<IKVSChunk> T>
    T& Parse()
    {
        if (!m_customParser)
        {
            auto parser = std::make_unique<T>();
            if (!m_loadedBytes.empty())
                parser->Load(m_loadedBytes);
            m_customParser = std::move(parser);
        }
        if (T* parser = dynamic_cast<T*>(m_customParser.get()))
            return *parser;
        const IKVSChunk& found = *m_customParser;
        throw KVSTypeException(typeid(T).name(), typeid(found).name());
    }

private:
    std::unique_ptr<IKVSChunk> m_customParser;
    std::vector<std::uint8_t> m_loadedBytes;
};

} // namespace Core
