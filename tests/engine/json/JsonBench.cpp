/*
 * Compares the speed of two JSON libraries on three generated documents. The makers build a
 * JsonValue, and the four benchmark functions take a maker as a function pointer, prepare their
 * input before the timed loop and report bytes per second. The macro at the end registers the four
 * functions for one document.
 */
#include "engine/json/JSON.h"
#include "engine/random/Random.h"

#include <benchmark/benchmark.h>
#include <nlohmann/json.hpp>

using namespace Engine;

// Documents as the game reads and writes them, each through this library and through Debian's nlohmann-json.
namespace
{

// Texts and integers: a reply with a leaderboard.
JsonValue MakeLeaderboard()
{
    // A fixed seed gives the same document in each run, so that timings can be compared.
    Random random(1);
    const std::string_view names[] = {"Mia", "speedy_turtle", "Łukasz", "Ana Sofía", "xX_roller_Xx", "たろう"};
    JsonList scores;
    for (int rank = 1; rank <= 500; ++rank)
    {
        // An integer Range leaves out its upper bound. The index into names therefore stays within
        // the array, and is_friend is true for about one entry in ten.
        scores.push_back(JsonDictionary{
            {"user_id", random.Range(1'000'000, 99'999'999)},
            {"alias", names[random.Range(0, int(std::size(names)))]},
            {"score", random.Range(0, 50'000)},
            {"rank", rank},
            {"partition", random.Range(0, 20)},
            {"is_friend", random.Range(0, 10) == 0},
            {"public_state", R"({"ball":"b_017","trail":"t_comet","flag":"pl"})"},
            {"score_metadata", nullptr}});
    }
    return JsonDictionary{
        {"scores", std::move(scores)},
        {"meta", JsonDictionary{{"reset_seconds", 86'400}, {"reset_time", "2024-05-06T00:00:00"}}}};
}

// Short keys and small values: a table of balancing data.
JsonValue MakeBalancing()
{
    JsonList rows;
    for (int level = 1; level <= 1000; ++level)
    {
        // The largest required_xp is 1000 * 1000 * 10 = 10,000,000, which fits an int. The
        // remainder gives 40 different reward texts.
        rows.push_back(JsonDictionary{
            {"min_client_version", "1.4.0"},
            {"version", "default"},
            {"level", level},
            {"required_xp", level * level * 10},
            {"reward", "reward_level_" + std::to_string(level % 40)}});
    }
    return JsonDictionary{{"PlayerLevel", std::move(rows)}};
}

// Doubles: a recorded path.
JsonValue MakePath()
{
    Random random(2);
    JsonList points;
    for (int i = 0; i < 2000; ++i)
    {
        JsonList point;
        for (int axis = 0; axis < 3; ++axis)
            point.push_back(random.Range(-100.0F, 100.0F));
        points.push_back(JsonDictionary{{"time", i * 0.02}, {"position", std::move(point)}});
    }
    return JsonDictionary{{"points", std::move(points)}};
}

void ReadJson(benchmark::State& state, JsonValue (*make)())
{
    // The text is made before the loop and so is not timed. ReadNlohmann parses the same text,
    // which makes the two rates comparable.
    const std::string text = JSON::Serialise(make());
    for (auto _ : state)
        benchmark::DoNotOptimize(JSON::Deserialise(text));
    // The size is cast to a signed type, as the iteration count is signed too.
    state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}

void ReadNlohmann(benchmark::State& state, JsonValue (*make)())
{
    const std::string text = JSON::Serialise(make());
    for (auto _ : state)
        benchmark::DoNotOptimize(nlohmann::json::parse(text));
    state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}

void WriteJson(benchmark::State& state, JsonValue (*make)())
{
    // Goes through text once, so that the writer is timed on a value as the reader builds it and
    // not on the one from the maker.
    const JsonValue value = JSON::Deserialise(JSON::Serialise(make()));
    for (auto _ : state)
        benchmark::DoNotOptimize(JSON::Serialise(value));
    state.SetBytesProcessed(state.iterations() * std::int64_t(JSON::Serialise(value).size()));
}

void WriteNlohmann(benchmark::State& state, JsonValue (*make)())
{
    const auto value = nlohmann::json::parse(JSON::Serialise(make()));
    // Indentation -1 keeps the text on one line, and true escapes whatever is not ASCII, as the
    // default style of JSON::Serialise does. Otherwise the two writers would do different work.
    for (auto _ : state)
        benchmark::DoNotOptimize(value.dump(-1, ' ', true));
    state.SetBytesProcessed(state.iterations() * std::int64_t(value.dump(-1, ' ', true).size()));
}

} // namespace

// The last line has no semicolon, so each use ends with its own.
#define JSON_BENCHMARKS(name, make)                                                                                    \
    BENCHMARK_CAPTURE(ReadJson, name, make);                                                                           \
    BENCHMARK_CAPTURE(ReadNlohmann, name, make);                                                                       \
    BENCHMARK_CAPTURE(WriteJson, name, make);                                                                          \
    BENCHMARK_CAPTURE(WriteNlohmann, name, make)

JSON_BENCHMARKS(leaderboard, MakeLeaderboard);
JSON_BENCHMARKS(balancing, MakeBalancing);
JSON_BENCHMARKS(path, MakePath);
