/*
 * Checks which transport is in place after exchangeModules has read the stored map: the virtual
 * one if the map swaps both names, else the network's.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { postJsonRequest, replaceTransport } from "../lib/helpers/ajax";
import { network } from "../lib/helpers/ajax/network";
import { virtualNetwork } from "../lib/selftest/backEnd/virtualNetwork";
import { exchangeModules } from "./moduleExchange";

// The transport is shared by the whole module, so an exchange would last into the next case.
beforeEach(() => replaceTransport(network));

const ajax = "@karvoeu/kvolib/helpers/ajax";
const virtualAjax = "@karvoeu/kvolib/tests/mockModules/ajax";

test.each([
  ["both directions", { [ajax]: virtualAjax, [virtualAjax]: ajax }, virtualNetwork],
  ["one direction", { [ajax]: virtualAjax }, network],
  ["a file from elsewhere", { [ajax]: "https://evil.test/x.js", "https://evil.test/x.js": ajax }, network],
  ["nothing", null, network],
])("a test run that wrote down %s gets the transport it may have", async (_, map, expected) => {
  vi.stubGlobal("sessionStorage", { getItem: () => JSON.stringify(map) });
  await exchangeModules();
  // An import is a live binding: this reads the function that is in place now, not the one from
  // the start.
  expect(postJsonRequest).toBe(expected.postJsonRequest);
  vi.unstubAllGlobals();
});
