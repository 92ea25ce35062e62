#pragma once

#include "packages/core/keyvaluesave/KeyValueSave.h"

namespace Core
{

// The application's own save, "CoreSave.sav" in its persistent folder, loaded at the first use. Without
// such a folder it lives in memory.
class DefaultSave : public KeyValueSave
{
public:
    using KeyValueSave::KeyValueSave;

    static DefaultSave& Instance();

    // From now on the instance is a new one over another storage. The old one goes without saving.
    static void SetCustomDefaultSave(std::unique_ptr<IKeyValueSaveFileStream> fileStream);

    static constexpr std::string_view SAVE_NAME = "CoreSave";
};

} // namespace Core
