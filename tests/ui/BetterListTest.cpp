#include "ui/toolkit/BetterList.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(BetterList, KeepsItsCapacityWhenCleared) {
    BetterList<int> list;
    for (int i = 0; i < 33; ++i) list.Add(i);
    EXPECT_EQ(list.buffer.size(), 64u);  // the capacity: 32 at first, then doubled
    auto* memory = list.buffer.data();
    list.Clear();
    EXPECT_THAT(list.ToArray(), ElementsAre());
    list.Add(5);
    EXPECT_EQ(list.buffer.data(), memory) << "must reuse the memory";
    list.Trim();  // frees the unused part of the memory
    EXPECT_EQ(list.buffer.size(), 1u);
    list.Add(list[0]);  // The full list must move to new memory, but list[0] is in the old one.
    EXPECT_THAT(list.ToArray(), ElementsAre(5, 5));
}

TEST(BetterList, InsertsAndRemovesInOrder) {
    BetterList<int> list;
    EXPECT_EQ(list.Pop(), 0) << "an empty list must return a default value";
    // Inserts items at these indices. If an index is out of range, the item is appended.
    for (auto [index, item] : {std::pair(-1, 1), {0, 2}, {1, 3}, {3, 4}, {9, 3}}) list.Insert(index, item);
    EXPECT_THAT(list.ToArray(), ElementsAre(2, 3, 1, 4, 3));
    EXPECT_TRUE(list.Remove(3));   // removes only the first 3
    EXPECT_FALSE(list.Remove(9));  // not in the list
    list.RemoveAt(4);              // out of range: no effect
    list.RemoveAt(1);
    EXPECT_THAT(list.ToArray(), ElementsAre(2, 4, 3));
    EXPECT_EQ(list.Pop(), 3);
    EXPECT_FALSE(list.Contains(3));
}

TEST(BetterList, SortingKeepsTheOrderOfEqualItems) {
    BetterList<int> list;
    for (int item : {31, 12, 11, 32, 10}) list.Add(item);
    list.Sort([](int left, int right) { return left / 10 - right / 10; });  // compares only the tens
    EXPECT_THAT(list.ToArray(), ElementsAre(12, 11, 10, 31, 32));
}

TEST(BetterList, IterationIncludesItemsThatAreAddedMeanwhile) {
    BetterList<int> list;
    for (int item : {1, 2, 3}) list.Add(item);
    std::vector<int> visited;
    for (int item : list) {
        if (item < 10) list.Add(item + 10);
        visited.push_back(item);
    }
    EXPECT_THAT(visited, ElementsAre(1, 2, 3, 11, 12, 13));
}
