#include "engine/context/Context.h"
#include "engine/json/JsonRecords.h"
#include "engine/objects/Values.h"
#include "engine/random/Random.h"
#include "packages/core/collections/PlatformSpecificCollection.h"
#include "packages/core/collections/SerializableDictionary.h"

#include <random>

#include <gmock/gmock.h>

using namespace Core;
using Engine::Dictionary;
using testing::ElementsAre;
using testing::Pair;

// Against a plain list of pairs, with sizes on both sides of where the index begins.
TEST(Dictionary, KeepsTheOrderInWhichKeysCame)
{
    const std::uint64_t seed = std::random_device()();
    SCOPED_TRACE(seed);
    Engine::Random random(seed);
    Dictionary<std::string, int> dictionary;
    std::vector<std::pair<std::string, int>> model;
    for (int step = 0; step < 5'000; ++step)
    {
        const std::string key = "key" + std::to_string(random.Range(0, step % 1000 < 500 ? 60 : 12));
        const auto found = std::ranges::find(model, key, &std::pair<std::string, int>::first);
        if (random.Range(0, 3) == 0)
        {
            ASSERT_EQ(dictionary.Remove(key), found != model.end());
            if (found != model.end())
                model.erase(found);
        }
        else
        {
            dictionary[key] = step;
            if (found != model.end())
                found->second = step;
            else
                model.emplace_back(key, step);
        }
        ASSERT_TRUE(std::ranges::equal(dictionary, model)) << step;
        for (const auto& [present, value] : model)
            ASSERT_EQ(dictionary.At(present), value);
    }

    Dictionary<std::string, int> copy = dictionary;
    copy["key0"] = -1;
    EXPECT_NE(copy, dictionary);
}

TEST(Dictionary, TellsMissingAndDoubleKeys)
{
    Dictionary<int, std::string> dictionary = {{1, "a"}, {2, "b"}};
    EXPECT_EQ(dictionary.Find(3), nullptr);
    EXPECT_THROW(dictionary.At(3), std::out_of_range);
    EXPECT_THROW(dictionary.Add(1, "c"), std::invalid_argument);
    dictionary.Add(3, "c");
    EXPECT_THAT(dictionary, ElementsAre(Pair(1, "a"), Pair(2, "b"), Pair(3, "c")));
}

TEST(SerializableDictionary, ReadsAndWritesTwoParallelLists)
{
    using Texts = SerializableDictionary<int, std::string>;
    EXPECT_THAT(Texts({{1, 2, 1}, {"a", "b", "c"}}), ElementsAre(Pair(1, "c"), Pair(2, "b")));
    EXPECT_THAT(Texts({{1, 2}, {"a"}}), ElementsAre(Pair(1, "a"), Pair(2, "")));
    EXPECT_THAT(Texts({{1}, {"a", "b"}}), ElementsAre(Pair(1, "a")));

    const Texts::StoredForm stored = Texts({{2, 1}, {"b", "a"}}).ToStoredForm();
    EXPECT_THAT(stored.m_keys, ElementsAre(2, 1));
    EXPECT_THAT(stored.m_values, ElementsAre("b", "a"));

    Texts texts = Engine::FromJson<Texts>(Engine::JSON::Parse(R"({"m_Keys": [2, 1], "m_Values": ["b"]})"));
    EXPECT_THAT(texts, ElementsAre(Pair(2, "b"), Pair(1, "")));
    EXPECT_EQ(Engine::JSON::Serialise(Engine::ToJson(texts)), R"({"m_keys":[2,1],"m_values":["b",""]})");
}

TEST(PlatformSpecificCollection, GivesTheFirstMatch)
{
    using enum Engine::Platform;
    Engine::Context application;
    Engine::Context::Scope scope(application);
    const PlatformSpecificCollection<int> collection{{{Android, {1}}, {Android, {2}}}};
    EXPECT_THAT(collection.GetCurrentPlatformEntries(), ElementsAre());
    Engine::Device::Current().m_platform = Android;
    EXPECT_THAT(collection.GetCurrentPlatformEntries(), ElementsAre(1));

    using Numbers = PlatformSpecificCollection<int>;
    const Numbers read = Engine::FromJson<Numbers>(Engine::ToJson(collection));
    EXPECT_THAT(read.GetCurrentPlatformEntries(), ElementsAre(1));
}
