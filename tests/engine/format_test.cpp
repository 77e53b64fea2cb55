#include "engine/base/format.h"

#include <gtest/gtest.h>

TEST(Format, PlacesArgumentsByNumber) {
    EXPECT_EQ(engine::Format("{1}-{0}", 1.5f, "a"), "a-1.5");
}
