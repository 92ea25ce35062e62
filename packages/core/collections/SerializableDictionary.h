#pragma once

#include "engine/collections/Dictionary.h"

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
};

} // namespace Core
