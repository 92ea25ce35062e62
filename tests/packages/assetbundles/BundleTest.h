#pragma once

#include "engine/application/Application.h"
#include "engine/device/Device.h"
#include "engine/diagnostics/Console.h"
#include "engine/graphics/Sprite.h"
#include "engine/objects/Component.h"
#include "packages/assetbundles/AssetBundleManager.h"
#include "tools/pack_bundles/packer/BundlePacker.h"

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

namespace BundleTesting
{

class Ball : public Engine::Component
{
public:
    Engine::Ref<Engine::Sprite> m_icon;
    Engine::Ref<Ball> m_next;

    static void Describe(Engine::TypeBuilder<Ball>& type);
};

// An application whose files are the packed bundles beside this file: "menus" needs "balls", which needs "art"; "whole"
// is read into memory; "remote", "updated", "excluded" and "pack-a.b" are delivered otherwise.
class BundleTest : public testing::Test
{
protected:
    explicit BundleTest(bool repeatable = true);
    ~BundleTest() override { std::filesystem::remove_all(m_folder); }

    // Runs frames until the task has ended.
    template<class T>
    T Await(const Engine::Task<T>& task)
    {
        while (!task.IsComplete())
            m_application.Step();
        return task.Result();
    }
    // Starts the manager and drops what it has written.
    AssetBundles::AssetBundleManager& Start(std::string remoteURL = {});

    std::filesystem::path FileOf(std::string_view bundle) const { return m_folder / "AssetBundles" / bundle; }

    const std::filesystem::path m_folder =
        std::filesystem::path(testing::TempDir()) / ("assetbundles" + std::to_string(getpid()));
    Engine::Application m_application;
    Engine::Context::Scope m_current{m_application.GetContext()};
    Engine::ConsoleCapture m_console;
};

} // namespace BundleTesting
