/*
 * Checks that the matrices of a nested Transform agree with its own TransformPoint, and that
 * WorldToLocal undoes LocalToWorld.
 */
#include "engine/application/Application.h"
#include "engine/objects/Transform.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(MatrixTests, APlaceInTheTreeLeadsThereAndBack)
{
    Application application;
    application.Do(
        []
        {
            Transform& parent = GameObject::Create("parent").GetTransform();
            parent.SetLocalPosition({3, -2, 7});
            parent.SetLocalRotation(FromEuler({10, 20, 30}));
            parent.SetLocalScale({2, 3, 0.5F});
            Transform& child = GameObject::Create("child", &parent).GetTransform();
            child.SetLocalPosition({-1, 4, 2});
            child.SetLocalRotation(FromEuler({-70, 5, 130}));
            // The negative factor mirrors the child, which the inverse has to undo as well.
            child.SetLocalScale({1, -2, 4});

            const Vector3 point{0.3F, -5, 2};
            EXPECT_LT(Distance(TransformPoint(child.LocalToWorld(), point), child.TransformPoint(point)), 1e-4F);
            EXPECT_LT(Distance(TransformPoint(child.WorldToLocal(), child.TransformPoint(point)), point), 1e-4F);

            // A scale of 0 flattens space and cannot be undone, so Matrix{{}} is expected and not
            // infinities or NaN.
            child.SetLocalScale({1, 0, 1});
            EXPECT_EQ(child.WorldToLocal(), Matrix{{}});
        });
}
