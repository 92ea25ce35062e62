#include "engine/application/Application.h"
#include "engine/diagnostics/Console.h"
#include "engine/json/JsonValue.h"
#include "packages/orvane/core/Helpers.h"

#include <gtest/gtest.h>

using namespace Orvane;

TEST(Helpers, ListToStringNumbersTheItems)
{
    EXPECT_EQ(Helpers::ListToString(std::vector<std::string>{"a", "b"}), "[0: a, 1: b, ]");
    EXPECT_EQ(Helpers::ListToString(std::vector<int>()), "[]");
}

TEST(Helpers, LogResponseShowsEveryValue)
{
    Engine::Application application;
    const Engine::Context::Scope current(application.GetContext());
    const Engine::ConsoleCapture console;
    Helpers::LogResponse(
        {{"id", 5}, {"user", Engine::JsonDictionary{{"alias", nullptr}, {"tags", Engine::JsonList{"x", true}}}}});
    EXPECT_TRUE(
        console.Contains("{\n\tid: 5\n\tuser: \n\t{\n\t\talias: null\n\t\ttags: \n\t\t{\nx\nTrue\n\t\t}\n\t}\n}\n"));
}
