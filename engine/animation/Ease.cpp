/*
 * Turns a time from 0 to 1 into the progress of an easing. The functions here are the gentle
 * starts of their families; Evaluate picks one by the place of the Ease value and gets the other
 * two forms by turning it round. There is no state.
 */
#include "engine/animation/Ease.h"

#include <cmath>
#include <numbers>

namespace Engine
{

namespace
{

constexpr float Pi = std::numbers::pi_v<float>;

// Every family is known by its gentle start.
float Sine(float t)
{
    return 1 - std::cos(t * Pi / 2);
}
template<int Power>
float Potency(float t)
{
    float result = t;
    for (int i = 1; i < Power; ++i)
        result *= t;
    return result;
}
float Exponential(float t)
{
    return t <= 0 ? 0 : std::exp2(10 * (t - 1));
}
float Circle(float t)
{
    return 1 - std::sqrt(1 - t * t);
}
float Elastic(float t)
{
    constexpr float Period = 0.3F;
    return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1 - Period / 4) * 2 * Pi / Period);
}
float Back(float t)
{
    constexpr float Overshoot = 1.70158F;
    return t * t * ((Overshoot + 1) * t - Overshoot);
}
float Bounce(float t)
{
    // Four parabolas, told from the end.
    const float s = 1 - t;
    // 7.5625 is 2.75 squared, so the first hop falls from 1 to 0 at s = 1 / 2.75. The next one
    // peaks at 1 - 0.75 = 0.25.
    const auto hop = [s](float middle, float floor)
    {
        const float x = s - middle / 2.75F;
        return 1 - (7.5625F * x * x + floor);
    };
    if (s < 1 / 2.75F)
        return hop(0, 0);
    if (s < 2 / 2.75F)
        return hop(1.5F, 0.75F);
    if (s < 2.5F / 2.75F)
        return hop(2.25F, 0.9375F);
    return hop(2.625F, 0.984375F);
}

} // namespace

float Evaluate(Ease ease, float time)
{
    constexpr std::array Families{Sine,        Potency<2>, Potency<3>, Potency<4>, Potency<5>,
                                  Exponential, Circle,     Elastic,    Back,       Bounce};
    if (ease == Ease::Linear)
        return time;
    // Families must keep the order of Ease, with three values to each. OutCubic is 9, so its place
    // is 7: family 2, which is Potency<3>, and form 1.
    const int place = int(ease) - int(Ease::InSine);
    const auto in = Families[std::size_t(place / 3)];
    switch (place % 3)
    {
    case 0:
        return in(time);
    case 1:
        return 1 - in(1 - time);
    default:
        return time < 0.5F ? in(2 * time) / 2 : 1 - in(2 - 2 * time) / 2;
    }
}

} // namespace Engine
