import { expect, test } from "vitest";
import { oneAtATime } from "./oneAtATime";

test("whoever asks while the task runs shares one more run with all others who do", async () => {
  const happened: string[] = [];
  const run = oneAtATime(async (name: string) => {
    happened.push(`${name} begins`);
    await new Promise((resolve) => setTimeout(resolve));
    happened.push(`${name} ends`);
  });
  const first = run("first");
  await null;
  await Promise.all([run("second"), run("third")]);
  await first;
  expect(happened).toEqual(["first begins", "first ends", "second begins", "second ends"]);
});
