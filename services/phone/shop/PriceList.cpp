#include "services/phone/shop/PriceList.h"

#include "engine/objects/Values.h"
#include "services/phone/KeptRecord.h"

#include <cmath>

namespace Phones
{

namespace
{

struct Currency
{
    std::string_view m_countries;
    std::string_view m_code;
    std::string_view m_format; // {0} is the amount.
    double m_perDollar;
    double m_step;  // Prices are multiples of it,
    double m_below; // less this.
    int m_decimals;
    char m_point = '.';
};
constexpr Currency Currencies[] = {
    {"US", "USD", "${0}", 1, 1, 0.01, 2},
    {"AT BE CY DE EE ES FI FR GR HR IE IT LT LU LV MT NL PT SI SK", "EUR", "{0} €", 1, 1, 0.01, 2, ','},
    {"GB", "GBP", "£{0}", 0.85, 1, 0.01, 2},
    {"CH", "CHF", "CHF {0}", 1, 1, 0, 2},
    {"JP", "JPY", "¥{0}", 150, 10, 0, 0},
    {"KR", "KRW", "₩{0}", 1300, 100, 0, 0},
    {"IN", "INR", "₹{0}", 85, 10, 1, 0},
    {"BR", "BRL", "R$ {0}", 5, 1, 0.1, 2, ','}};

std::string WriteAmount(std::int64_t hundredths, const Currency& currency)
{
    constexpr std::size_t Group = 3;
    std::string text = std::to_string(hundredths / 100);
    for (std::size_t end = text.size(); end > Group; end -= Group)
        text.insert(end - Group, 1, currency.m_point == ',' ? '.' : ',');
    if (currency.m_decimals > 0)
        text += Engine::Format("{0}{1}{2}", currency.m_point, hundredths / 10 % 10, hundredths % 10);
    return text;
}

} // namespace

void ShopProduct::Visit(Engine::Archive& archive)
{
    archive.Require("id", m_id);
    archive.Require("title", m_title);
    archive.Field("description", m_description);
    archive.Require("dollars", m_dollars);
    archive.Field("is_subscription", m_isSubscription);
}

Price PriceIn(std::string_view country, double dollars)
{
    const auto* currency = std::ranges::find_if(
        Currencies, [&](const Currency& each) { return each.m_countries.find(country) != std::string_view::npos; });
    if (currency == std::end(Currencies))
        currency = Currencies;
    const double steps = std::max(std::round(dollars * currency->m_perDollar / currency->m_step), 1.0);
    const std::int64_t hundredths = std::llround((steps * currency->m_step - currency->m_below) * 100);
    return {
        Engine::Format(currency->m_format, WriteAmount(hundredths, *currency)), std::string(currency->m_code),
        hundredths * 10'000};
}

const std::vector<ShopProduct>& PriceList::All()
{
    if (!m_products)
    {
        const Engine::JsonValue list = KeptFile(m_file).Read();
        if (list.IsNull())
            throw std::runtime_error("There is no " + m_file.string());
        std::vector<ShopProduct> products;
        Engine::JsonRecordReader reader(list, true);
        VisitValue(reader, products);
        m_products = std::move(products);
    }
    return *m_products;
}

std::optional<ShopProduct> PriceList::Find(std::string_view id)
{
    const auto found = std::ranges::find(All(), id, &ShopProduct::m_id);
    return found == All().end() ? std::nullopt : std::optional(*found);
}

} // namespace Phones
