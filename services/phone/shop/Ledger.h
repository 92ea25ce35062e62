#pragma once

#include "engine/text/EnumNames.h"
#include "services/phone/KeptRecord.h"

#include <optional>
#include <string>
#include <vector>

namespace Phones
{

enum class OrderState
{
    Pending, // Somebody is to pay for it elsewhere.
    Paid,
    Consumed, // It may be bought again.
    Declined  // It was never paid.
};
constexpr auto EnumNames(OrderState)
{
    return Engine::NamesBetween<OrderState::Pending, OrderState::Declined>();
}

struct Order
{
    std::string m_id;
    std::string m_token; // By which applications speak of it.
    std::string m_product;
    std::string m_price;
    std::int64_t m_time = 0; // In milliseconds since 1970.
    OrderState m_state = OrderState::Paid;
    bool m_isAcknowledged = false;

    bool IsHeld() const { return m_state == OrderState::Pending || m_state == OrderState::Paid; }
    void Visit(Engine::Archive& archive);
};

// All that an account has ever bought in the phone's shop, the oldest first. An order stands here before anybody hears
// of it.
class Ledger
{
public:
    explicit Ledger(std::filesystem::path file) : m_orders(std::move(file)) {}

    std::vector<Order> Orders() const { return m_orders.Read().m_orders; }
    // Whether it can't be bought now: it is the person's already, or still to be paid.
    bool Holds(const std::string& product) const;

    // None when the account holds the product.
    std::optional<Order> Place(const std::string& product, const std::string& price, OrderState state);
    // Both may be repeated. False for what isn't paid or was never ordered.
    bool Consume(const std::string& token);
    bool Acknowledge(const std::string& token);
    // The shop hears what became of all pending payments. Applications learn it when they next ask for their purchases.
    void SettlePending(bool isPaid);

private:
    struct Book
    {
        std::vector<Order> m_orders;
        void Visit(Engine::Archive& archive);
    };

    bool ChangePaid(const std::string& token, void (*change)(Order& order));

    KeptRecord<Book> m_orders;
};

} // namespace Phones
