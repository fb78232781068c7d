/*
 * Checks how the file name of a picture turns into the query of its upload, and which names and
 * folders belong to pictures.
 */
import { expect, test } from "vitest";
import { pictureFolder, pictureNames, pictureQuery, splitUploadFileName } from "./pictureAddress";

const name = "ZQT42-20260102030405-3.jpg";

test.each([
  [name, { fn: "ZQT42-20260102030405.jpg", ut: 3 }],
  ["ZQT-42-20260102030405-3.jpg", { fn: "ZQT42-20260102030405.jpg", ut: 3 }],
  ["ZQT42-20260102030405.jpg", { fn: "ZQT42-20260102030405.jpg", ut: 1 }],
  ["picture.jpg", { fn: "picture.jpg", ut: 1 }],
])("splits the file name %s", (fileName, parts) => {
  expect(splitUploadFileName(fileName)).toEqual(parts);
});

test.each([
  ["two tasks, one of them the app's own", "12,-13", "taskIds=12,13"],
  ["no task", "", "taskIds=0&rideId=5"],
])("files a picture of %s", (_, taskIds, keys) => {
  // The minus sign of "-13" disappears. With task ids the ride is left out of the query; without
  // any, taskIds is 0 and rideId=5 is added.
  const picture = { RideId: 5, TaskIdsOfConsolidatedTasksAsCsv: () => taskIds };
  expect(pictureQuery(name, 9, picture, 4)).toBe(`?fn=ZQT42-20260102030405.jpg&ut=3&fs=9&rs=4&${keys}`);
});

test("asks how much is there of a picture without a record", () => {
  expect(pictureQuery("ZQT-42-20260102030405-3.jpg", 9, undefined)).toBe(
    "?fn=ZQT42-20260102030405.jpg&ut=3&fs=9&taskIds=0",
  );
});

test("takes pictures only, from the company's own folder", () => {
  // The second has a negative task id and a moment in 1970, and both are allowed. The third lacks
  // the moment, the fourth the whole pattern.
  const files = [name, "ZQT-42-19700102030405-3.jpg", "ZQT42-3.jpg", "notes.txt"];
  expect(files.filter((file) => pictureNames.test(file))).toEqual(files.slice(0, 2));
  expect(pictureFolder("a/b?")).toBe("/Karvo_Mobile/photos/a[fs]b[q]");
});
