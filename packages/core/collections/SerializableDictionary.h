#pragma once

#include "engine/collections/Dictionary.h"
#include "engine/objects/Archive.h"

namespace Core
{

// A dictionary that assets and scenes can hold. They keep it as two parallel lists.
template<class K, class V>
class SerializableDictionary : public Engine::Dictionary<K, V>
{
public:
    struct StoredForm
    {
        std::vector<K> m_keys;
        std::vector<V> m_values;

        void Visit(Engine::Archive& archive)
        {
            // Older data has capital letters.
            archive.Field("m_keys", m_keys) || archive.Field("m_Keys", m_keys);
            archive.Field("m_values", m_values) || archive.Field("m_Values", m_values);
        }
    };

    using Engine::Dictionary<K, V>::Dictionary;

    // A key that occurs twice has its last value, one without a value a default one.
    explicit SerializableDictionary(StoredForm stored)
    {
        stored.m_values.resize(stored.m_keys.size());
        for (std::size_t i = 0; i < stored.m_keys.size(); ++i)
            (*this)[std::move(stored.m_keys[i])] = std::move(stored.m_values[i]);
    }

    StoredForm ToStoredForm() const
    {
        StoredForm stored;
        for (const auto& [key, value] : *this)
        {
            stored.m_keys.push_back(key);
            stored.m_values.push_back(value);
        }
        return stored;
    }

    void Visit(Engine::Archive& archive)
    {
        if (archive.IsReading())
        {
            StoredForm stored;
            stored.Visit(archive);
            *this = SerializableDictionary(std::move(stored));
            return;
        }
        std::vector<K> keys = ToStoredForm().m_keys;
        archive.Field("m_keys", keys);
        ValuesInPlace values{*this};
        archive.Field("m_values", values);
    }

private:
    // Copies turn references where they are.
    struct ValuesInPlace
    {
        SerializableDictionary& m_owner;

        void Visit(Engine::Archive& archive)
        {
            archive.ListSize(m_owner.Count());
            std::size_t index = 0;
            for (V& value : m_owner.Values())
            {
                archive.BeginItem(index++);
                VisitValue(archive, value);
                archive.EndItem();
            }
        }
    };
};

} // namespace Core
