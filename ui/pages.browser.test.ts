/*
 * Opens the shell and holds the table of pages against the controllers, the sections in the
 * document and the log levels, so that a page added in one place alone fails here.
 */
import { expect, test } from "vitest";
import { LoggingSettings_DebugBuild } from "./base/loggingSettings";
import { $ } from "./helpers/elements";
import { pages } from "./pages";
import { openShell, useFakeTime } from "./testing/openShell";

useFakeTime();

test("each page has its class, its section and its log levels", async () => {
  const shell = await openShell();
  const declared = Object.entries(pages).map(([name, page]) => [name, page.class]);
  // Not sorted, unlike the lists below: the shell must have its pages in the order of the table.
  expect(shell.AllPages.map(({ PageName, ControllerName }) => [PageName, ControllerName])).toEqual(declared);
  const sections = [...$(".ui-page")].map(({ id }) => id).filter((id) => id !== "init");
  expect(sections.sort()).toEqual(Object.keys(pages).sort());
  // The shell has a log level of its own, beside those of its controllers.
  const classes = [shell, ...shell.AllControllers].map(({ ControllerName }) => ControllerName);
  expect(Object.keys(LoggingSettings_DebugBuild).sort()).toEqual(classes.sort());
});
