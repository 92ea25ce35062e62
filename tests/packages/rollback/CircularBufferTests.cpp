#include "packages/rollback/CircularBuffer.h"

#include <deque>
#include <random>

#include <gtest/gtest.h>

using Rollback::CircularBuffer;

TEST(CircularBuffer, BehavesLikeADequeThatLosesItsOtherEnd)
{
    const unsigned seed = std::random_device()();
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    for (std::size_t capacity = 1; capacity < 6; ++capacity)
    {
        CircularBuffer<int> buffer(int(capacity), {7});
        std::deque<int> model{7};
        for (int i = 0; i < 1000; ++i)
        {
            switch (random() % 5)
            {
            case 0:
            case 1:
                buffer.PushBack(i);
                model.push_back(i);
                if (model.size() > capacity)
                    model.pop_front();
                break;
            case 2:
                buffer.PushFront(i);
                model.push_front(i);
                if (model.size() > capacity)
                    model.pop_back();
                break;
            case 3:
                if (!model.empty())
                {
                    buffer.PopFront();
                    model.pop_front();
                }
                break;
            case 4:
                if (!model.empty())
                {
                    buffer.PopBack();
                    model.pop_back();
                }
            }
            ASSERT_EQ(std::deque<int>(buffer.begin(), buffer.end()), model);
            const auto [first, second] = buffer.ToArraySegments();
            std::deque<int> segments(first.begin(), first.end());
            segments.insert(segments.end(), second.begin(), second.end());
            ASSERT_EQ(segments, model);
            ASSERT_EQ(buffer.IsFull(), model.size() == capacity);
            if (!model.empty())
            {
                ASSERT_EQ(buffer.Front(), model.front());
                ASSERT_EQ(buffer.Back(), model.back());
                ASSERT_EQ(buffer[model.size() - 1], model.back());
            }
        }
    }
}

TEST(CircularBuffer, SaysWhatIsWrong)
{
    const auto messageOf = [](const auto& action) -> std::string
    {
        try
        {
            action();
            return "nothing";
        }
        catch (const std::exception& error)
        {
            return error.what();
        }
    };
    CircularBuffer<int> empty(3);
    CircularBuffer<int> full(3, {1, 2, 3});
    EXPECT_EQ(messageOf([] { CircularBuffer<int>(0); }), "Circular buffer cannot have negative or zero capacity.");
    EXPECT_EQ(messageOf([] { CircularBuffer<int>(1, {1, 2}); }), "Too many items to fit circular buffer");
    EXPECT_EQ(messageOf([&] { empty.Front(); }), "Cannot access an empty buffer.");
    EXPECT_EQ(messageOf([&] { empty.PopBack(); }), "Cannot take elements from an empty buffer.");
    EXPECT_EQ(messageOf([&] { empty[0]; }), "Cannot access index 0. Buffer is empty");
    EXPECT_EQ(messageOf([&] { full[3]; }), "Cannot access index 3. Buffer size is 3");
}
