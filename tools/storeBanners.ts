import type { HtmlTagDescriptor, Plugin } from "vite";
import { readSettings } from "../lib/settings.ts";

/** With them a phone's browser offers the native app, which the page inside that app needn't. */
export function storeBanners(): Plugin {
  let banners: HtmlTagDescriptor[] = [];
  return {
    name: "store-banners",
    configResolved({ env }) {
      const { appStoreId, playStoreId } = readSettings(env).nativeApp;
      banners = Object.entries({ "apple-itunes-app": appStoreId, "google-play-app": playStoreId })
        .filter(([, id]) => id)
        .map(([name, id]) => ({ tag: "meta", attrs: { name, content: `app-id=${id}` }, injectTo: "head" }));
    },
    transformIndexHtml: (_, { path }) => (path === "/uipg.html" ? [] : banners),
  };
}
