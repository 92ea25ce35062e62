#include "game/economy/CurrencyInstance.h"

#include "engine/objects/Values.h"
#include "engine/text/ParseInteger.h"
#include "packages/core/text/GZip.h"

namespace Game
{

void CurrencyInstance::AddCurrency(std::int64_t currencyToAdd)
{
    const std::int64_t room = std::numeric_limits<std::int64_t>::max() - m_currencyValue;
    m_currencyValue = std::max<std::int64_t>(m_currencyValue + std::min(currencyToAdd, room), 0);
}

bool CurrencyInstance::TrySpendCurrency(std::int64_t spendAmount)
{
    if (spendAmount < 0 || m_currencyValue < spendAmount)
        return false;
    m_currencyValue -= spendAmount;
    return true;
}

// The amount is packed, so that nobody finds it by looking through the save.
void CurrencyInstance::Visit(Engine::Archive& archive)
{
    archive.Field("CType", m_currencyType);
    std::string packed = archive.IsReading() ? "" : Core::GZipData(std::to_string(m_currencyValue));
    archive.Require("CV", packed);
    if (archive.IsReading())
        m_currencyValue =
            std::max<std::int64_t>(Engine::ParseInteger<std::int64_t>(Core::DeGZIPData(packed)).value_or(0), 0);
}

} // namespace Game
