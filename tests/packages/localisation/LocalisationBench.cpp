#include "engine/application/Application.h"
#include "engine/scenes/AssetSource.h"
#include "packages/localisation/LocalisationManager.h"

#include <benchmark/benchmark.h>

namespace Localisation
{

namespace
{

// From one of the game's languages to another, texts and all.
void ChangeLanguage(benchmark::State& state)
{
    Engine::Application application({.m_assets = Engine::OpenContent(), .m_repeatable = true});
    const Engine::Context::Scope current(application.GetContext());
    LocalisationManager& texts = *LocalisationManager::Instance();
    bool isGerman = false;
    for (auto _ : state)
    {
        isGerman = !isGerman;
        const Engine::Task<bool> change = texts.ChangeLanguage(isGerman ? "german" : "arabic");
        while (!change.IsComplete())
            application.Step();
        if (!change.Result())
            state.SkipWithError("There are no texts");
    }
}
BENCHMARK(ChangeLanguage)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace Localisation
