#include "packages/core/keyvaluesave/DefaultSave.h"

#include "engine/context/Context.h"

namespace Core
{

namespace
{
const Engine::ApplicationState<std::unique_ptr<DefaultSave>> s_instance;
} // namespace

DefaultSave& DefaultSave::Instance()
{
    if (!*s_instance)
        SetCustomDefaultSave(std::make_unique<KeyValueSaveFileStream>(SAVE_NAME));
    return **s_instance;
}

void DefaultSave::SetCustomDefaultSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream)
{
    *s_instance = std::make_unique<DefaultSave>(std::move(fileStream));
}

} // namespace Core
