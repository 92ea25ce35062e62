#pragma once

#include "packages/assetbundles/BundleResourceField.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <vector>

namespace AssetBundles
{

// Loads fields one after another and unloads them when it goes:
//
//     BundleResourceFieldScope scope;
//     scope.AddBundleResourceField(flag.m_texture, [&](Engine::Texture* texture) { Show(texture); });
//     co_await scope.LoadPendingBundleResourceFields();
class BundleResourceFieldScope
{
public:
    BundleResourceFieldScope() = default;
    ~BundleResourceFieldScope();
    BundleResourceFieldScope(const BundleResourceFieldScope&) = delete;
    BundleResourceFieldScope& operator=(const BundleResourceFieldScope&) = delete;

    // The callback gets the loaded object, or none when it can't be had. It isn't called once the scope is gone.
    template<class T>
    void AddBundleResourceField(
        const BundleResourceField<T>& field, std::type_identity_t<std::function<void(T*)>> onLoaded = {})
    {
        m_fields->m_pending.push_back(
            {field, [field, onLoaded = std::move(onLoaded)]
             {
                 if (onLoaded)
                     onLoaded(field.Resource());
             }});
    }

    // Ends when all fields are loaded, those that are added meanwhile too.
    Engine::Task<> LoadPendingBundleResourceFields();

private:
    struct PendingResource
    {
        ABundleResourceField m_field;
        std::function<void()> m_onLoaded;
    };
    struct Fields
    {
        std::deque<PendingResource> m_pending;
        std::vector<ABundleResourceField> m_loaded;
        bool m_isDisposed = false;
    };
    static Engine::Task<> Load(std::shared_ptr<Fields> fields);

    std::shared_ptr<Fields> m_fields = std::make_shared<Fields>();
    std::optional<Engine::Task<>> m_loading;
};

} // namespace AssetBundles
