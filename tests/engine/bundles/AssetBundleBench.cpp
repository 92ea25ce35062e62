/*
 * Measures how fast one bundle of 64 MiB opens through Open and through Load, from a file written
 * before the timed loop and removed after it.
 */
#include "engine/application/Application.h"
#include "engine/bundles/AssetBundle.h"

#include <fstream>

#include <benchmark/benchmark.h>

namespace
{

constexpr std::size_t Size = 64 << 20;

void OpensABundle(benchmark::State& state, auto open)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const std::filesystem::path file =
        std::filesystem::temp_directory_path() / ("bundlebench" + std::to_string(getpid()));
    std::ofstream(file, std::ios::binary) << Engine::AssetBundle::Write({{"file", std::string(Size, 'x')}});
    for (auto _ : state)
        open(file);
    // The rate counts the content's 67,108,864 bytes for each iteration, not the size of the
    // bundle's file.
    state.SetBytesProcessed(std::int64_t(state.iterations()) * std::int64_t(Size));
    std::filesystem::remove(file);
}

BENCHMARK_CAPTURE(OpensABundle, OnDisk, [](const auto& file) { Engine::AssetBundle::Open(file); });
BENCHMARK_CAPTURE(OpensABundle, InMemory, [](const auto& file) { Engine::AssetBundle::Load(file); });

} // namespace
