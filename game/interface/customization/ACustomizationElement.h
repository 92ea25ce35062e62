#pragma once

#include "game/interface/customization/IRewardPosition.h"
#include "game/profile/Customization.h"
#include "packages/ui/button/SuperButtonVisual.h"

namespace Game
{

// Lets a button hold an item.
struct CustomizationContent : UI::ISuperButtonContent
{
    CustomizationContent(Customization item = {}) : m_item(item) {}
    void Visit(Engine::Archive& archive) override;

    Customization m_item;
};

// The base of what shows one thing about a cosmetic item. The same views serve on a button that holds the item, below a
// CustomizationInformationComposite, and as one prize of a reward, if that is an item, parts of one, or the coins in
// place of one.
class ACustomizationElement : public UI::SuperButtonContentHandler<CustomizationContent>,
                              public UI::IInformationView<Customization>,
                              public IRewardPosition
{
public:
    void Show(const Customization& item) final { DisplayContent(item); }
    using IRewardPosition::Show;

protected:
    virtual void DisplayContent(Customization item) = 0;

private:
    void Apply(const CustomizationContent& content) final { DisplayContent(content.m_item); }
    void ShowPrize(const PrizeInstance& prize) final;
};

// Shows an item in all views below it.
class CustomizationInformationComposite
    : public UI::AInformationComposite<CustomizationInformationComposite, Customization>
{
public:
    static void Describe(Engine::TypeBuilder<CustomizationInformationComposite>& type)
    {
        type.Base<Engine::Component>();
    }
};

} // namespace Game
