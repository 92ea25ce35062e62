#pragma once

#include "engine/async/Task.h"

#include <memory>

namespace AssetBundles
{

// Something that is being fetched or loaded. It is used once, and goes on when nobody holds it.
class AssetBundleLoadOperation : public std::enable_shared_from_this<AssetBundleLoadOperation>
{
public:
    virtual ~AssetBundleLoadOperation() = default;

    // From 0 to 1, where it ends.
    float Progress() const { return m_processing ? ProgressSoFar() : 1; }

    Engine::Task<> BeginAsync();
    // Also before it has begun. However it ends, this is no error.
    Engine::Task<> WaitForCompletion();

protected:
    virtual float ProgressSoFar() const = 0;
    virtual Engine::Task<> Run() = 0;

private:
    bool m_processing = true;
};

} // namespace AssetBundles
