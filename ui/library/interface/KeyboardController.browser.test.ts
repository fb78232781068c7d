import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import { androidPhone, SimulatedPhone } from "../../../lib/testing/simulatedPhone";
import { logIn, openShell, useFakeTime } from "../../testing/openShell";
import "../../../pages/style/kvoui.css";

useFakeTime();
afterEach(() => {
  globalThis.nativeShell = undefined;
});

test("what the driver has typed is taken over before the page changes, and the keyboard closes", async () => {
  const hide = vi.fn();
  const keyboard = { isVisible: true, show() {}, hide };
  const phone = new SimulatedPhone({ device: androidPhone(), keyboard });
  const shell = await openShell();
  logIn(shell);
  const field = document.createElement("input");
  document.getElementById("tasks")?.append(field);
  const heard: string[] = [];
  for (const type of ["input", "blur"]) {
    field.addEventListener(type, () => heard.push(`${type} on ${shell.CurrentPage}`));
  }

  field.focus();
  expect(document.body.classList).toContain("keyboard-showing");
  shell.CurrentPage = "chat";
  expect(heard).toEqual(["input on tasks", "blur on tasks"]);
  expect(document.body.classList).not.toContain("keyboard-showing");
  expect(hide).toHaveBeenCalledTimes(1);

  // The back press that closes the keyboard arrives here too.
  keyboard.isVisible = false;
  phone.raise("keyboardWillHide");
  vi.advanceTimersByTime(499);
  phone.raise("backbutton");
  expect(shell.CurrentPage).toBe("chat");
  vi.advanceTimersByTime(1);
  phone.raise("backbutton");
  expect(shell.CurrentPage).toBe("tasks");
});

test("the menu makes room for the keyboard, and stays with a scanner that is one", async () => {
  new SimulatedPhone({ device: androidPhone() });
  const shell = await openShell();
  logIn(shell);
  shell.CurrentPage = "chat";
  document.getElementById("chatInput")?.focus();
  onTestFinished(() => page.viewport(414, 896));
  const isMenuShown = async (width: number, height: number) => {
    await page.viewport(width, height);
    return document.getElementById("mainFooter")?.checkVisibility();
  };
  expect([await isMenuShown(414, 896), await isMenuShown(414, 500)]).toEqual([true, false]);
  expect([await isMenuShown(740, 360), await isMenuShown(740, 180)]).toEqual([true, false]);
});
