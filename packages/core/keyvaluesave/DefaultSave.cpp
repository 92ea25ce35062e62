/*
 * Creates the save at the first request, in memory or in a file. A storage given to
 * SetCustomDefaultSave before that takes the place of this choice.
 */
#include "packages/core/keyvaluesave/DefaultSave.h"

#include "engine/context/Context.h"
#include "engine/device/Device.h"

namespace Core
{

namespace
{
const Engine::ApplicationState<std::unique_ptr<DefaultSave>> s_instance;
} // namespace

DefaultSave& DefaultSave::Instance()
{
    if (*s_instance)
        return **s_instance;
    if (Engine::Device::Current().m_persistentFolder.empty())
        SetCustomDefaultSave(std::make_unique<KeyValueSaveMemoryStream>(std::string(SAVE_NAME)));
    else
        SetCustomDefaultSave(std::make_unique<KeyValueSaveFileStream>(SAVE_NAME));
    return **s_instance;
}

// Destroys the previous save, so references from earlier Instance calls must not be used
// afterwards.
void DefaultSave::SetCustomDefaultSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream)
{
    *s_instance = std::make_unique<DefaultSave>(std::move(fileStream));
}

} // namespace Core
