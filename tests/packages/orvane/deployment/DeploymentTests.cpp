#include "packages/orvane/deployment/Deployment.h"

#include <fstream>
#include <numeric>

#include <gtest/gtest.h>

using namespace Orvane;

TEST(Deployment, SignsAsTheServerExpects)
{
    std::vector<std::uint8_t> secret(20);
    std::iota(secret.begin(), secret.end(), std::uint8_t(0));
    Deployment::ClientConstant constant;
    constant.fill(0x5a);

    const std::string key = SigningKey(secret, constant);
    EXPECT_EQ(key, "5a5b58595e5f5c5d525350515657545500000000");
    EXPECT_EQ(
        Sign(key, R"({"alias":"Ana","session_id":"s1","app_version":"1.0","nonce":"ab"})"),
        "f6319f7e04599d33137c22c66e4c53a48accd638");
    EXPECT_EQ(Sign(key, ""), "0c791765a286a019cfac5b816177138348bd4e40");
}

TEST(Deployment, KeepsItsSecretsInAFileOfItsOwn)
{
    namespace fs = std::filesystem;
    const fs::path file = fs::path(testing::TempDir()) / "orvane_deployment.json";
    const Deployment made = Deployment::Create("https://orvane.example");
    EXPECT_NE(made.m_appSecret, Deployment::Create("").m_appSecret);
    made.Write(file);
    EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    const Deployment read = Deployment::Read(file);
    EXPECT_EQ(read.m_serverURL, "https://orvane.example");
    EXPECT_EQ(read.m_appKey, made.m_appKey);
    EXPECT_EQ(read.m_appSecret, made.m_appSecret);
    EXPECT_EQ(read.m_clientConstant, made.m_clientConstant);

    std::ofstream(file) << R"({"server_url": "https://orvane.example", "app_key": "k"})";
    EXPECT_THROW(Deployment::Read(file), std::runtime_error);
    fs::remove(file);
    EXPECT_THROW(Deployment::Read(file), std::runtime_error);
}
