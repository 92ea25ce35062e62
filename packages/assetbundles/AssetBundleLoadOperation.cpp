#include "packages/assetbundles/AssetBundleLoadOperation.h"

#include "engine/async/FrameLoop.h"

namespace AssetBundles
{

Engine::Task<> AssetBundleLoadOperation::BeginAsync()
{
    const auto self = shared_from_this();
    const Engine::Task<> run = Run();
    co_await run;
    m_processing = false;
}

Engine::Task<> AssetBundleLoadOperation::WaitForCompletion()
{
    const auto self = shared_from_this();
    while (m_processing)
        co_await Engine::NextFrame();
}

} // namespace AssetBundles
