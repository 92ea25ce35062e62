#include "packages/assetbundles/AssetBundleLoadOperation.h"

#include "engine/async/FrameLoop.h"

namespace AssetBundles
{

Engine::Task<> AssetBundleLoadOperation::BeginAsync()
{
    const auto self = shared_from_this();
    co_await Run();
    m_processing = false;
}

Engine::Task<> AssetBundleLoadOperation::WaitForCompletion()
{
    const auto self = shared_from_this();
    while (m_processing)
        co_await Engine::NextFrame();
}

} // namespace AssetBundles
