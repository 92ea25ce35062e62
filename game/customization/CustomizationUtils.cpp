#include "game/customization/CustomizationUtils.h"

#include "game/customization/CustomizationExtensions.h"
#include "game/customization/VisualDataManager.h"
#include "game/data/BalancingManager.h"
#include "game/profile/RIROSave.h"

namespace Game::CustomizationUtils
{

namespace
{

const Engine::ApplicationState<Engine::Event<const std::string&, std::int32_t>> s_duplicatesConsumed;

// What the profile keeps for a type of item, in the order in which new items are announced.
struct Kept
{
    CustomizationType m_type;
    const ProfileIntSet* m_owned;
    const ProfileInt* m_equipped;
    const ProfileIntList* m_new;
    const ProfileIntList* m_unseen;
};
constexpr std::array<Kept, 4> KeptTypes = {{
    {CustomizationType::Balls, &RIROSave::BallsOwned, &RIROSave::CustomizationBallID, &RIROSave::NewBalls,
     &RIROSave::UnseenBalls},
    {CustomizationType::Trails, &RIROSave::BallTrailsOwned, &RIROSave::CustomizationBallTrailID,
     &RIROSave::NewBallTrails, &RIROSave::UnseenBallTrails},
    {CustomizationType::Flags, &RIROSave::FlagsOwned, &RIROSave::CustomizationFlagID, &RIROSave::NewFlags,
     &RIROSave::UnseenFlags},
    {CustomizationType::GoalVFX, &RIROSave::GoalVFXOwned, &RIROSave::CustomizationGoalID, &RIROSave::NewGoalVFX,
     &RIROSave::UnseenGoalVFX},
}};
using KeptList = const ProfileIntList* Kept::*;

// Null for emotes.
const Kept* Find(CustomizationType type)
{
    if (!Engine::HasName(type))
        throw std::out_of_range("There is no such type of cosmetic item");
    const auto found = std::ranges::find(KeptTypes, type, &Kept::m_type);
    return found == KeptTypes.end() ? nullptr : &*found;
}

void AddOnce(const ProfileIntList& list, std::int32_t id)
{
    std::vector<std::int32_t> ids = list.Get();
    if (std::ranges::find(ids, id) != ids.end())
        return;
    ids.push_back(id);
    list.Set(ids);
}

std::vector<std::int32_t> GetKnown(const Kept& kept, KeptList list)
{
    std::vector<std::int32_t> ids = (kept.*list)->Get();
    std::erase_if(ids, [&kept](std::int32_t id) { return !GetDefinition({kept.m_type, id}); });
    return ids;
}

std::vector<Customization> GetAll(KeptList list)
{
    std::vector<Customization> items;
    for (const Kept& kept : KeptTypes)
        for (const std::int32_t id : GetKnown(kept, list))
            items.push_back({kept.m_type, id});
    return items;
}

void ClearAll(KeptList list)
{
    for (const Kept& kept : KeptTypes)
        (kept.*list)->Set({});
}

template<class Action>
void ForEachOffered(CustomizationType type, Action action)
{
    const AVisualDatabase& database = VisualDataManager::Instance()->GetCustomisationDatabase(type);
    for (const AVisualDefinition* definition : database.GetDefinitions(false))
        action(*definition);
}

void SetOwned(Customization item, bool isOwned)
{
    const Kept* kept = Find(item.m_type);
    if (!kept)
        return;
    std::set<std::int32_t> owned = kept->m_owned->Get();
    if (isOwned)
        owned.insert(item.m_id);
    else
        owned.erase(item.m_id);
    kept->m_owned->Set(owned);
    RIROSave::ClearDuplicates(item);
}

} // namespace

bool IsCustomizationUnlocked(Customization item)
{
    const AVisualDefinition* definition = GetDefinition(item);
    if (!definition)
        return false;
    const Kept* kept = Find(item.m_type);
    return item.m_id == Customization::DEFAULT_ID || definition->m_rarity == CustomizationRarity::Common || !kept ||
           kept->m_owned->Get().contains(item.m_id);
}

void UnlockCustomization(Customization item)
{
    if (item.m_id == Customization::DEFAULT_ID)
        return;
    const bool isNew = !IsCustomizationUnlocked(item); // An offer may bring what the player has.
    SetOwned(item, true);
    if (isNew)
        NewCustomisation(item);
}

void LockCustomization(Customization item)
{
    if (item.m_id != Customization::DEFAULT_ID)
        SetOwned(item, false);
}

std::int32_t UnlockedCustomizationsCount(CustomizationType type)
{
    const Kept* kept = Find(type);
    return kept ? std::int32_t(kept->m_owned->Get().size()) : 0;
}

std::int32_t UnlockedCustomizationsCount()
{
    std::int32_t count = 0;
    for (const Kept& kept : KeptTypes)
        count += UnlockedCustomizationsCount(kept.m_type);
    return count;
}

std::map<CustomizationType, std::vector<Customization>> GetAcquirableCustomizationsByType()
{
    std::map<CustomizationType, std::vector<Customization>> items;
    for (const auto& [name, type] : EnumNames(CustomizationType()))
    {
        std::vector<Customization>& ofType = items[type];
        ForEachOffered(
            type,
            [&ofType](const AVisualDefinition& definition)
            {
                if (!IsCustomizationUnlocked(GetCustomization(definition)))
                    ofType.push_back(GetCustomization(definition));
            });
    }
    return items;
}

std::map<CustomizationRarity, std::vector<Customization>> GetAcquirableCustomizationsByRarity()
{
    using enum CustomizationRarity;
    std::map<CustomizationRarity, std::vector<Customization>> items = {
        {Uncommon, {}}, {Rare, {}}, {Epic, {}}, {Legendary, {}}};
    for (const auto& [name, type] : EnumNames(CustomizationType()))
        ForEachOffered(
            type,
            [&items](const AVisualDefinition& definition)
            {
                if (const auto ofRarity = items.find(definition.m_rarity); ofRarity != items.end())
                    ofRarity->second.push_back(GetCustomization(definition));
            });
    return items;
}

void EquipCustomization(Customization item)
{
    if (const Kept* kept = Find(item.m_type))
        kept->m_equipped->Set(item.m_id);
}

bool IsCustomizationEquipped(Customization item)
{
    return Find(item.m_type) && EquippedCustomizationID(item.m_type) == item.m_id;
}

std::int32_t EquippedCustomizationID(CustomizationType type)
{
    const Kept* kept = Find(type);
    const std::int32_t id = kept ? kept->m_equipped->Get() : Customization::DEFAULT_ID;
    return GetDefinition({type, id}) ? id : Customization::DEFAULT_ID;
}

void NewCustomisation(Customization item)
{
    if (const Kept* kept = Find(item.m_type))
    {
        AddOnce(*kept->m_new, item.m_id);
        AddOnce(*kept->m_unseen, item.m_id);
    }
}

std::vector<Customization> GetNewCustomizations()
{
    return GetAll(&Kept::m_new);
}

void ClearNewCustomizations()
{
    ClearAll(&Kept::m_new);
}

std::vector<Customization> TakeNewCustomizations()
{
    std::vector<Customization> items = GetNewCustomizations();
    ClearNewCustomizations();
    return items;
}

std::vector<Customization> GetAllUnseenCustomizations()
{
    return GetAll(&Kept::m_unseen);
}

std::vector<std::int32_t> GetUnseenCustomizationForType(CustomizationType type)
{
    const Kept* kept = Find(type);
    return kept ? GetKnown(*kept, &Kept::m_unseen) : std::vector<std::int32_t>();
}

bool IsCustomizationUnseen(Customization item)
{
    const std::vector<std::int32_t> unseen = GetUnseenCustomizationForType(item.m_type);
    return std::ranges::find(unseen, item.m_id) != unseen.end();
}

bool RemoveUnseenCustomization(Customization item)
{
    const Kept* kept = Find(item.m_type);
    std::vector<std::int32_t> unseen = kept ? kept->m_unseen->Get() : std::vector<std::int32_t>();
    if (std::erase(unseen, item.m_id) == 0)
        return false;
    kept->m_unseen->Set(unseen);
    return true;
}

void ClearUnseenCustomization()
{
    ClearAll(&Kept::m_unseen);
}

std::int32_t GetCurrentDuplicatesForCustomization(Customization item)
{
    return RIROSave::GetDuplicates(item);
}

std::int32_t GetRequiredDuplicatesForCustomization(Customization item)
{
    const AVisualDefinition* definition = GetDefinition(item);
    const auto& settings = BalancingManager::Instance()->GetSettings<DuplicatesSettings>();
    return definition ? settings.GetDuplicatesRequiredToUnlock(definition->m_rarity)
                      : std::numeric_limits<std::int32_t>::max();
}

bool AddDuplicates(Customization item, std::int32_t count)
{
    if (IsCustomizationUnlocked(item))
        return false;
    const std::int32_t owned = GetCurrentDuplicatesForCustomization(item);
    if (owned + count < GetRequiredDuplicatesForCustomization(item))
    {
        RIROSave::SetDuplicates(item, owned + count);
        return false;
    }
    DuplicatesConsumed().Raise(GetANXString(item, true), owned);
    UnlockCustomization(item);
    return true;
}

void VerifyDuplicateCounts()
{
    for (const Customization& item : RIROSave::GetCustomizationsWithDuplicates())
        if (GetCurrentDuplicatesForCustomization(item) >= GetRequiredDuplicatesForCustomization(item))
            UnlockCustomization(item);
    ClearNewCustomizations();
}

Engine::Event<const std::string&, std::int32_t>& DuplicatesConsumed()
{
    return *s_duplicatesConsumed;
}

std::string GetANXString(Customization item, bool parts)
{
    const AVisualDefinition* definition = GetDefinition(item);
    if (!definition)
        throw std::invalid_argument("There is no such cosmetic item");
    return Engine::Format(
        "{0}~{1}~{2}~{3}", parts ? "Parts" : "Customisation", definition->m_type, definition->m_rarity,
        definition->Name());
}

} // namespace Game::CustomizationUtils
