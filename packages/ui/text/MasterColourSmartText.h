#pragma once

#include "packages/ui/colours/MasterColourItem.h"
#include "packages/ui/text/SmartText.h"

namespace UI
{

class MasterColourSmartText : public MasterColourGraphic<SmartText>
{
};

} // namespace UI
