import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { settle } from "../../testing/memorySession";
import { Photographer } from "../../testing/photographer";
import { EoPicture } from "./EoPicture";

let driver: Photographer;

/** A driver at the stop of task 1. */
beforeEach(async () => {
  vi.useFakeTimers();
  vi.spyOn(console, "warn").mockReturnValue();
  driver = new Photographer();
  await driver.startApp();
  await driver.begin(1);
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const states = () => driver.pictures.Items.map(({ State }) => State);
const rows = () => driver.store.rows(EoPicture);

test("pictures wait for the end of their stop, and are on the server once, whatever ends the app", async () => {
  await driver.photograph("front");
  await driver.restartApp();
  await driver.photograph("back");
  await settle(60_000);
  expect([states(), driver.received]).toEqual([["Waiting", "Waiting"], []]);

  driver.network.isOnline = false;
  driver.network.cut();
  await driver.complete();
  expect(states()).toEqual(["SendReady", "SendReady"]);
  await driver.restartApp();
  driver.network.isOnline = true;
  await settle(120_000);
  expect(driver.received).toEqual([
    ["front", "1"],
    ["back", "1"],
  ]);
  expect([driver.pictures.Items, rows()]).toEqual([[], []]);
});

test("an app that ends while it takes over the camera's file finds the picture again", async () => {
  driver.slownessMs = 100;
  driver.photograph("front").catch(() => {});
  await settle(10);
  expect(rows()).toHaveLength(1);
  await driver.restartApp();
  await driver.complete();
  await settle(60_000);
  expect(driver.received).toEqual([["front", "1"]]);
});

test("a picture that is stored only after its stop is done is sent all the same", async () => {
  driver.slownessMs = 10_000;
  const photographed = driver.photograph("front");
  await driver.complete();
  await settle(60_000);
  await photographed;
  expect(driver.received).toEqual([["front", "1"]]);
});

test("a driver whose device is full hears that his picture is not stored, and it isn't there", async () => {
  driver.store.isFull = true;
  await expect(driver.photograph("front")).rejects.toThrow("no room");
  driver.store.isFull = false;
  await settle(60_000);
  expect([driver.pictures.Items, rows()]).toEqual([[], []]);
});
