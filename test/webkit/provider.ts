import { defineBrowserProvider } from "@vitest/browser";
import { WebKitWindow } from "./WebKitWindow.ts";

/** Lets Vitest run unit tests in WebKit. Of what a test can do beside scripts, only typing works. */
export const webkit = () =>
  defineBrowserProvider({
    name: "webkit",
    supportedBrowser: ["webkit"],
    providerFactory(project) {
      let window: WebKitWindow | undefined;
      project.browser?.registerCommand(
        "__vitest_keyboard" as never,
        (async (_: unknown, keys: string) => {
          await window?.run(typeInTest, keys);
          return { unreleased: [] };
        }) as never,
      );
      return {
        name: "webkit",
        supportsParallelism: false,
        getCommandsContext: () => ({}),
        async openPage(_, address) {
          window = await WebKitWindow.open(address);
        },
        close: () => window?.close(),
      };
    },
  });

/** The test has a frame of its own. */
function typeInTest(keys: string) {
  const test = document.querySelector("iframe")?.contentDocument;
  const commands: Record<string, string> = { "{Backspace}": "delete", "{Delete}": "forwardDelete" };
  for (const key of keys.match(/\{\w+\}|./g) ?? [])
    test?.execCommand(commands[key] ?? "insertText", false, key);
}
