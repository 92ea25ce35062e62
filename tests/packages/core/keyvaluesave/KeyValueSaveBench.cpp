/*
 * Measures how long a save after one changed value and a load of the whole file take. SetUp makes
 * an application context, a new folder and a filled save file, and TearDown removes them. Both
 * benchmarks go through Open, which gives a new KeyValueSave on the same file.
 */
#include "engine/context/Context.h"
#include "packages/core/keyvaluesave/KeyValueSave.h"

#include <cstdlib>
#include <optional>
#include <random>

#include <benchmark/benchmark.h>

using namespace Core;

namespace
{

// A save file of 200 KB that hardly compresses, on the disk that has the temporary folder.
class LargeSave : public benchmark::Fixture
{
public:
    void SetUp(benchmark::State&) override
    {
        m_application.emplace();
        m_current.emplace(*m_application);
        std::string pattern = std::filesystem::temp_directory_path() / "riro-bench-XXXXXX";
        m_folder = mkdtemp(pattern.data());
        KeyValueSave save = Open();
        // The generator has its default seed, so each run measures the same contents.
        std::minstd_rand random;
        for (int key = 0; key < 5500; ++key)
        {
            std::string text(30, ' ');
            for (char& c : text)
                c = char(' ' + random() % 95);
            save.SetString("key" + std::to_string(key), text, 1);
        }
        save.Save();
    }
    void TearDown(benchmark::State&) override
    {
        std::filesystem::remove_all(m_folder);
        // The scope refers to the context, so it has to end first.
        m_current.reset();
        m_application.reset();
    }

    KeyValueSave Open() const { return KeyValueSave(std::make_unique<KeyValueSaveFileStream>("Bench", m_folder)); }

protected:
    std::optional<Engine::Context> m_application; // The fixture itself is made before the program begins.
    std::optional<Engine::Context::Scope> m_current;
    std::filesystem::path m_folder;
};

} // namespace

BENCHMARK_F(LargeSave, SaveOneChange)(benchmark::State& state)
{
    KeyValueSave save = Open();
    int value = 0;
    for (auto _ : state)
    {
        // Save ignores a call without modifications, so the value must differ in each round.
        save.SetInt("changed", ++value, 1);
        save.Save();
    }
    state.counters["FileSize"] = double(std::filesystem::file_size(m_folder / "Bench.sav"));
}

BENCHMARK_F(LargeSave, Load)(benchmark::State& state)
{
    for (auto _ : state)
        Open();
}
