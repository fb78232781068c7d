/*
 * Checks the default export: a session, not yet started, on store "kvo".
 */
import { expect, test } from "vitest";
import session from "./index";

test("a host that loads the library as a whole gets a session on a store of its own", () => {
  expect(session).toMatchObject({ DataStoreName: "kvo", Started: false });
});
