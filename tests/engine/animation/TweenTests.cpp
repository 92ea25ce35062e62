/*
 * Checks tweens, sequences of them and easing curves. The fixture moves one transform along x
 * under a virtual clock; the tests note its rounded place after each step of 0.1 s and compare the
 * list with one counted by hand. Callbacks write to a log that shows their order, and the last
 * test evaluates eases and curves directly without any clock.
 */
#include "engine/animation/Tween.h"
#include "engine/application/Application.h"
#include "engine/objects/Transform.h"
#include "engine/time/Clock.h"

#include <gtest/gtest.h>

namespace Engine
{

namespace
{

// Steps frames of a tenth of a second.
class TweenTest : public testing::Test
{
protected:
    void Step(int frames = 1)
    {
        for (int i = 0; i < frames; ++i)
        {
            m_clock->Advance(std::chrono::milliseconds(100));
            m_application.Step();
        }
    }
    // Linear, so each step covers the same distance: 10 in 1 s is 1 a step. The tween comes back
    // to the caller for further settings.
    Tween MoveTo(float x, float seconds)
    {
        return Tween::To(
                   m_transform, &Transform::LocalPosition, &Transform::SetLocalPosition, Vector3{x, 0, 0}, seconds)
            .SetEase(Ease::Linear);
    }
    float X() const { return m_transform.LocalPosition().x; }

    std::shared_ptr<VirtualClockSource> m_clock = std::make_shared<VirtualClockSource>();
    Application m_application{{.m_clock = m_clock}};
    Context::Scope m_current{m_application.GetContext()};
    Transform& m_transform = GameObject::Create("mover").GetTransform();
};

} // namespace

TEST_F(TweenTest, ValuesMoveFromWhereTheyAreToTheirEnd)
{
    std::string log;
    MoveTo(10, 0.4F).SetDelay(0.2F).OnComplete([&] { log += "complete "; }).OnKill([&] { log += "kill"; });
    // Set after the tween was made, yet it is the start: the value is read when the delay is over.
    // Two steps stay at 2, then four go up by (10 - 2) / 4 = 2 each.
    m_transform.SetLocalPosition({2, 0, 0});
    std::vector<float> places;
    for (int i = 0; i < 7; ++i)
    {
        Step();
        places.push_back(std::round(X()));
    }
    EXPECT_EQ(places, (std::vector<float>{2, 2, 4, 6, 8, 10, 10}));
    EXPECT_EQ(log, "complete kill");
}

TEST_F(TweenTest, TweensRunOnTheirTimeAndEndWithTheirObject)
{
    Tween scaled = MoveTo(10, 1);
    Tween unscaled = MoveTo(10, 1).IgnoreTimeScale();
    // Game time stands still while 2 s of real time pass, which is enough for the unscaled tween
    // alone.
    Clock::Current().SetTimeScale(0);
    Step(20);
    EXPECT_TRUE(scaled.IsActive());
    EXPECT_FALSE(unscaled.IsActive());

    Clock::Current().SetTimeScale(1);
    scaled.Pause();
    Step(20);
    EXPECT_TRUE(scaled.IsActive());
    EXPECT_FALSE(scaled.IsPlaying());
    scaled.Play();
    bool killed = false;
    scaled.OnKill([&] { killed = true; });
    // m_transform must not be used after this; the next step ends the tween and calls OnKill.
    DestroyImmediate(&m_transform.GetGameObject());
    Step();
    EXPECT_TRUE(killed);
}

TEST_F(TweenTest, LoopsGoBackAndForthUntilTheyAreKilled)
{
    Tween tween = MoveTo(4, 0.4F).SetLoops(Tween::Forever, Tween::Loop::BackAndForth);
    std::vector<float> places;
    for (int i = 0; i < 10; ++i)
    {
        Step();
        places.push_back(std::round(X()));
    }
    // One way takes 4 steps, so after 8 it is back at 0, and the tenth step finds it at 2 on its
    // second way up.
    EXPECT_EQ(places, (std::vector<float>{1, 2, 3, 4, 3, 2, 1, 0, 1, 2}));
    Tween::KillAll(m_transform);
    Step(3);
    // A killed tween leaves the value where it was.
    EXPECT_EQ(std::round(X()), 2);
    EXPECT_FALSE(tween.IsActive());
}

TEST_F(TweenTest, SequencesRunTheirPartsInOrder)
{
    std::string log;
    const auto note = [&](const char* what) { return [&log, what] { log += what; }; };
    TweenSequence sequence;
    sequence.Append(MoveTo(4, 0.4F).OnComplete(note("moved ")))
        .Join(MoveTo(0, 0.2F).SetDelay(9).OnComplete(note("never ")))
        .AppendCallback(note("callback "));
    // Killed before any step, so none of its notes may show up in the log below.
    sequence.Kill();

    TweenSequence second;
    // 4 steps there, 2 of waiting and 4 back make 10; the eleventh shows that nothing follows.
    second.Append(MoveTo(4, 0.4F).OnComplete(note("there ")))
        .AppendInterval(0.2F)
        .AppendCallback(note("waited "))
        .Append(MoveTo(0, 0.4F).OnComplete(note("back ")))
        .OnComplete(note("end"));
    std::vector<float> places;
    for (int i = 0; i < 11; ++i)
    {
        Step();
        places.push_back(std::round(X()));
    }
    EXPECT_EQ(places, (std::vector<float>{1, 2, 3, 4, 4, 4, 3, 2, 1, 0, 0}));
    EXPECT_EQ(log, "there waited back end");
}

// The curve leaves with the first slope and arrives with the last one.
TEST(EaseTests, CurvesAndEasesRunFromTheirStartToTheirEnd)
{
    // Goes by number, so Linear has to stay first and InOutBounce last.
    for (int ease = int(Ease::Linear); ease <= int(Ease::InOutBounce); ++ease)
    {
        EXPECT_NEAR(Evaluate(Ease(ease), 0), 0, 2e-3F) << ease;
        EXPECT_NEAR(Evaluate(Ease(ease), 1), 1, 2e-3F) << ease;
        // Gentle at one end, as its opposite is at the other.
        if (ease > 1 && ease % 3 == 2)
        {
            // 2 is paired with 3, 5 with 6 and so on: each is the other one turned about the
            // middle.
            EXPECT_NEAR(Evaluate(Ease(ease), 0.3F), 1 - Evaluate(Ease(ease + 1), 0.7F), 1e-5F) << ease;
        }
    }
    EXPECT_NEAR(Evaluate(Ease::OutCubic, 0.5F), 0.875F, 1e-5F);
    // 7.5625 * (0.5 - 1.5 / 2.75)² + 0.75.
    EXPECT_NEAR(Evaluate(Ease::OutBounce, 0.5F), 0.765625F, 1e-5F);
    EXPECT_GT(Evaluate(Ease::OutBack, 0.7F), 1);

    // Each key is time, value, slope in, slope out. Before the first key and after the last the
    // curve holds their values.
    const AnimationCurve curve{{1, 10, 0, 3}, {3, 20, -1, 0}};
    EXPECT_EQ(curve.Evaluate(0), 10);
    EXPECT_EQ(curve.Evaluate(4), 20);
    EXPECT_NEAR((curve.Evaluate(1.001F) - 10) / 0.001F, 3, 0.1F);
    EXPECT_NEAR((20 - curve.Evaluate(2.999F)) / 0.001F, -1, 0.1F);
    EXPECT_EQ(AnimationCurve().Evaluate(1), 0);
}

} // namespace Engine
