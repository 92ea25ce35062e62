#include "packages/assetbundles/BundleResourceFieldScope.h"

namespace AssetBundles
{

BundleResourceFieldScope::~BundleResourceFieldScope()
{
    m_fields->m_isDisposed = true;
    m_fields->m_pending.clear();
    for (const ABundleResourceField& field : m_fields->m_loaded)
        field.Unload();
}

Engine::Task<> BundleResourceFieldScope::LoadPendingBundleResourceFields()
{
    if (!m_loading || m_loading->IsComplete())
        m_loading = Load(m_fields);
    return *m_loading;
}

Engine::Task<> BundleResourceFieldScope::Load(std::shared_ptr<Fields> fields)
{
    while (!fields->m_pending.empty())
    {
        const PendingResource next = std::move(fields->m_pending.front());
        fields->m_pending.pop_front();
        fields->m_loaded.push_back(next.m_field);
        co_await next.m_field.Load();
        if (!fields->m_isDisposed)
            next.m_onLoaded();
    }
}

} // namespace AssetBundles
