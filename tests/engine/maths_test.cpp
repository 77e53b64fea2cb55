/*
 * Pins down which way rotations turn and what the maths functions give at their edges, such as
 * zero vectors, times outside a curve and texts that are no colour. Angles of rotations are in
 * degrees.
 */
#include "engine/base/maths.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Maths, RotationsFollowTheConvention) {
    EXPECT_TRUE(SameVector(FromEuler({0, 90, 0}) * forward3, right3));
    EXPECT_TRUE(SameVector(FromEuler({90, 0, 0}) * forward3, -up3));
    EXPECT_TRUE(SameVector(FromEuler({0, 0, 90}) * right3, up3));
    for (const Vec3 angles : {Vec3(10, 20, 30), Vec3(300, 200, 100), Vec3(0, 359, 0), Vec3(45, 0, 270)}) {
        // Different angles can mean the same rotation, so the two rotations are compared and not
        // the numbers.
        const Vec3 back = ToEuler(FromEuler(angles));
        EXPECT_LT(Angle(FromEuler(angles), FromEuler(back)), 0.05f) << angles.x;
    }
    // At 90 degrees around x, the turns around y and z share one axis; the whole 40 must come back
    // in y.
    EXPECT_NEAR(ToEuler(FromEuler({90, 40, 0})).y, 40, 0.1);
    EXPECT_TRUE(SameVector(LookRotation({1, 1, 0}) * forward3, Normalized(Vec3(1, 1, 0))));
    EXPECT_TRUE(SameVector(LookRotation(up3) * forward3, up3));
    EXPECT_TRUE(SameVector(FromToRotation(right3, -right3) * right3, -right3));
    // The direction is halfway between the two, and so is the length: 3 between 2 and 4.
    EXPECT_TRUE(SameVector(Slerp(Vec3(2, 0, 0), Vec3(0, 0, 4), 0.5f), Normalized(Vec3(1, 0, 1)) * 3.0f));
}

TEST(Maths, EdgeValuesStayHarmless) {
    EXPECT_EQ(Normalized(zero3), zero3);
    EXPECT_EQ(Angle(zero3, up3), 0);
    EXPECT_EQ(Repeat(-0.5f, 2), 1.5f);
    EXPECT_EQ(Repeat(4, 2), 0);
    EXPECT_EQ(RoundHalfEven(2.5f), 2);
    EXPECT_EQ(Curve().Evaluate(1), 0);
    const Curve curve = Curve::Linear(0, 1, 2, 5);
    EXPECT_EQ(curve.Evaluate(-1), 1);
    // A quarter of the way from time 0 to 2, so 1 + 4 / 4 = 2.
    EXPECT_FLOAT_EQ(curve.Evaluate(0.5f), 2);
    EXPECT_EQ(curve.Evaluate(9), 5);
    EXPECT_EQ(ParseColor("#FF000080")->a, 128 / 255.0f);
    EXPECT_EQ(ParseColor("#FF00"), std::nullopt);
    const Bounds box{{0, 0, 5}, {1, 1, 1}};
    // The box reaches 1 from its middle at z = 5, so its near face is at 4.
    EXPECT_EQ(box.Hit({zero3, forward3}), 4);
    EXPECT_EQ(box.Hit({zero3, up3}), std::nullopt);
}
