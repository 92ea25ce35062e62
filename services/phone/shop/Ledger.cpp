#include "services/phone/shop/Ledger.h"

#include "engine/objects/Values.h"
#include "engine/text/Format.h"
#include "engine/time/Clock.h"

namespace Phones
{

namespace
{

bool IsHeldIn(const std::vector<Order>& orders, const std::string& product)
{
    return std::ranges::any_of(
        orders, [&](const Order& order) { return order.m_product == product && order.IsHeld(); });
}

} // namespace

void Order::Visit(Engine::Archive& archive)
{
    archive.Require("id", m_id);
    archive.Require("token", m_token);
    archive.Require("product", m_product);
    archive.Field("price", m_price);
    archive.Field("time", m_time);
    archive.Require("state", m_state);
    archive.Field("is_acknowledged", m_isAcknowledged);
}

void Ledger::Book::Visit(Engine::Archive& archive)
{
    archive.Field("orders", m_orders);
}

bool Ledger::Holds(const std::string& product) const
{
    return IsHeldIn(Orders(), product);
}

std::optional<Order> Ledger::Place(const std::string& product, const std::string& price, OrderState state)
{
    using Engine::DateTime;
    const std::int64_t time =
        (Engine::Clock::Current().UtcNow().Ticks() - DateTime::UnixEpochTicks) / DateTime::TicksPerMillisecond;
    return m_orders.Change(
        [&](Book& book) -> std::optional<Order>
        {
            if (IsHeldIn(book.m_orders, product))
                return std::nullopt;
            return book.m_orders.emplace_back(
                Order{"PH." + MakeUnique(12), MakeUnique(32), product, price, time, state});
        });
}

bool Ledger::Consume(const std::string& token)
{
    return ChangePaid(token, [](Order& order) { order.m_state = OrderState::Consumed; });
}

bool Ledger::Acknowledge(const std::string& token)
{
    return ChangePaid(token, [](Order& order) { order.m_isAcknowledged = true; });
}

bool Ledger::ChangePaid(const std::string& token, void (*change)(Order& order))
{
    return m_orders.Change(
        [&](Book& book)
        {
            const auto order = std::ranges::find(book.m_orders, token, &Order::m_token);
            if (order == book.m_orders.end() || order->m_state == OrderState::Pending ||
                order->m_state == OrderState::Declined)
                return false;
            change(*order);
            return true;
        });
}

void Ledger::SettlePending(bool isPaid)
{
    m_orders.Change(
        [&](Book& book)
        {
            for (Order& order : book.m_orders)
                if (order.m_state == OrderState::Pending)
                    order.m_state = isPaid ? OrderState::Paid : OrderState::Declined;
        });
}

} // namespace Phones
