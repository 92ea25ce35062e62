#include "engine/application/Application.h"
#include "packages/core/gameobjectpool/ObjectPoolManager.h"

#include <benchmark/benchmark.h>

using namespace Core;
using Engine::GameObject;

// One copy of a source with a child goes out and comes back, while others lie in the pool.
static void PoolSpawnAndDespawn(benchmark::State& state)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    auto& pool = GameObject::Create("pool").AddComponent<ObjectPoolManager>();
    auto& source = GameObject::CreateDetached("source").AddComponent<Poolable>();
    GameObject::Create("child", &source.GetTransform());

    std::vector<Poolable*> others;
    for (int i = 0; i < state.range(0); ++i)
        others.push_back(pool.SpawnPoolable(source, nullptr));
    for (Poolable* other : others)
        pool.DespawnPoolable(*other);

    for (auto _ : state)
        pool.DespawnPoolable(*pool.SpawnPoolable(source, {1, 2, 3}, {}));
}
BENCHMARK(PoolSpawnAndDespawn)->Arg(1)->Arg(1000);
