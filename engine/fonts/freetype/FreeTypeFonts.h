#pragma once

#include "engine/fonts/FontSource.h"

namespace Engine
{

// The fonts that are installed on the machine.
class FreeTypeFonts : public FontSource
{
public:
    FreeTypeFonts();
    std::unique_ptr<FontFace> Open(const std::string& name) const override;

private:
    std::shared_ptr<void> m_installed; // What the font library knows of them.
};

} // namespace Engine
