import { sortCollection } from "../../helpers/sorting";
import { expectation } from "../runner/expectation";
import { TestGroup } from "../runner/registration";
import { TestGroupBase } from "../runner/TestGroupBase";
import { testEach } from "./testEach";

@TestGroup
export class QuickSortTests extends TestGroupBase {
  constructor() {
    super("QuickSort tests", "Tests the sorting routines of the Quicksort helper");
  }
}

// The last number of the long list needs more than 32 bits.
const cases: [description: string, list: number[], sorted: number[]][] = [
  ["should sort small array", [43, 42], [42, 43]],
  [
    "Should sort array with identical values",
    [
      235, 425, 62, 47, 237, 575, 111111, 2135, 236234, 623, 52346, 2346, 23425, 235, 234, 52, 432, 543, 999,
      245, 234, 6, 2346, 234, 52, 623, 4, 7, 4245, 82, 45, 26, 6, 2435, 278289, 5656357368,
    ],
    [
      4, 6, 6, 7, 26, 45, 47, 52, 52, 62, 82, 234, 234, 234, 235, 235, 237, 245, 425, 432, 543, 575, 623, 623,
      999, 2135, 2346, 2346, 2435, 4245, 23425, 52346, 111111, 236234, 278289, 5656357368,
    ],
  ],
  ["Should do nothing with empty array", [], []],
  ["Should do nothing with array with single field", [4], [4]],
];
const tests = cases.map(([Description, list, sorted], i) => ({
  Name: `Quicksort Test ${i + 1}`,
  Description,
  list,
  sorted,
}));

testEach(QuickSortTests, tests, ({ list, sorted }) => {
  const copy = [...list];
  sortCollection(copy, (a, b) => a <= b);
  expectation(copy).toEqual(sorted);
});
