/*
 * Shows the app's screens in each language on a narrow phone and gathers texts that don't fit. For
 * every language the test goes from login and settings through one dialog of each kind to the
 * buttons of a stop. The functions in dialogs and showStopMenu run inside the page, so they can
 * use only its globals, such as m, and what they are given. A last test covers a language that
 * fails to load.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { languages } from "../ui/translations/languages";
import { useChromium } from "./chromium";
import { textProblemsOf } from "./screenCheck";

const browser = useChromium();

/** One dialog of each kind, with the longest texts that the app shows in it. */
const dialogs = {
  message: () => {
    const { SessionController: texts } = m.TxtAll.controllers;
    m.Notifications.showNotification({
      headerTitle: texts.AllowLocationAlwaysPermissionTitle,
      content: `${texts.BackgroundLocationRequiredExplanation}\n\n${texts.AllowLocationAlwaysPermissionDeniedDescription}`,
      OKCaption: texts.AllowLocationAlwaysPermissionSettingsButton,
    });
  },
  confirmation: () => {
    const { LoginPage: texts } = m.TxtAll.controllers;
    m.Notifications.askForConfirmation({
      headerTitle: texts.ForceLogoffConfirmationCaption,
      title: texts.ForceLogoffConfirmationTitle,
      content: texts.ForceLogoffConfirmationContent,
      OKCaption: texts.LogoffButtonCaption,
      cancelCaption: texts.CancelButtonCaption,
    });
  },
  input: () => {
    const { ActivityController: texts } = m.TxtAll.controllers;
    m.Notifications.showInputQuery({
      headerTitle: texts.RegisterSecondOperatorCaption,
      title: texts.SecondOperatorPasswordTitle,
      inputType: "password",
      cancelCaption: texts.RegisterSecondOperatorCancel,
    });
  },
  list: () => {
    const { TaskController: texts } = m.TxtAll.controllers;
    m.Notifications.showSelectList({
      headerTitle: texts.TakePictureCanScanUploadTypeCaption,
      title: texts.TakePictureCanScanUploadTypeTitle,
      collection: [
        { title: texts.TakePictureUploadTypeScanFreightDocument },
        { title: texts.TakePictureUploadTypeDamage },
        { title: texts.TakePictureUploadTypeMisc },
      ],
      columnPropertyNames: ["title"],
      cancelCaption: texts.ChooseProblemStateCancel,
      OKCaption: texts.ChooseProblemStateOK,
    });
  },
  activities: () => {
    const { ActivityController: texts } = m.TxtAll.controllers;
    // Takes the name of every activity, so that the list is as full as it can get.
    const names = Object.entries(texts).filter(([key]) => key.startsWith("ActivityLabel"));
    m.Notifications.showSelectList({
      containerCssId: "activityList",
      headerTitle: texts.QueryContinueShiftLastActivityCaption,
      title: texts.QueryPreviousActivityTitleDriven,
      collection: names.map(([, Name]) => ({ Name })),
      columnPropertyNames: ["Name"],
      cancelCaption: texts.ManuallySelectActivityCancel,
    });
  },
  /** The file that is chosen can't be stored. */
  picture: async () => {
    const addPicture = () => Promise.reject(new Error());
    // Replaced by a function that always fails, so the dialog has to show its text for a picture
    // that is not stored.
    Object.assign(m.Session.Pictures, { addPicture });
    m.Notifications.showImagePicker({ title: m.TxtAll.controllers.PicturesPage.uploadTypeName_Damage });
    const shown = async (selector: string) => {
      // Looks once per frame until the element is there, since the dialog builds its parts after
      // the call.
      while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
      return document.querySelector(selector);
    };
    const input = (await shown("#notificationPhotoUploadInput")) as HTMLInputElement;
    // A script can fill a file input only with such a list. The file may be empty, as it is never
    // stored.
    const chosen = new DataTransfer();
    chosen.items.add(new File([], "a.jpg", { type: "image/jpeg" }));
    input.files = chosen.files;
    // Setting files by script raises no event, so the dialog has to be told.
    input.dispatchEvent(new Event("change"));
    await shown("#notificationPictureFailed");
  },
};

/** The buttons that lead through a stop, with the longest text that the next step can have. */
function showStopMenu(shown: string) {
  const texts = Object.entries(m.TxtAll.controllers.TaskController);
  const captions = texts.filter(([key]) => key.startsWith("TaskHeaderCaption")).map(([, text]) => text);
  // Sorted from long to short by the number of characters: of 5, 12 and 9 the one with 12 comes
  // first. Without captions it is an empty text.
  const [longest = ""] = captions.sort((a, b) => b.length - a.length);
  for (const label of document.querySelectorAll(".lbTaskNext")) label.textContent = longest;
  for (const page of document.querySelectorAll(".ui-page")) {
    for (const part of [page, ...page.querySelectorAll(":scope > .contextHeader")]) {
      // The second argument decides: the chosen page and its own header become visible, all others
      // lose the class. No task has to be opened for this.
      part.classList.toggle("visible", page.id === shown);
    }
  }
  for (const button of document.querySelectorAll(
    ".buttonRow > .button, #taskForm .btnTaskCompleteWithProblem",
  )) {
    // All buttons of a row show together, which leaves each the least room.
    button.classList.remove("hidden");
  }
}

/**
 * Returns a function that prepares a page, so the language is stored before the app first looks
 * for it.
 */
const choose = (language: string) => (page: Page) =>
  page.addInitScript((key) => localStorage.setItem("language", key), language);

test.each(languages)("texts in $languageName fit a narrow phone", async ({ languageKey }) => {
  const { page } = await browser.open("uiFF", choose(languageKey), { reducedMotion: "reduce" });
  // Waits for the language itself, or the texts of another one could be measured.
  await page.locator(`html[lang=${languageKey}] #pnLogin`).waitFor();
  // Problems are gathered to the end, so one run names every screen that has any, such as
  // nl-login.
  const problems = await textProblemsOf(page, `${languageKey}-login`);
  await page.evaluate(() => m.openPages());
  await page.tap(".btnSettings");
  await page.locator("#index").waitFor();
  problems.push(...(await textProblemsOf(page, `${languageKey}-settings`)));
  for (const [kind, ask] of Object.entries(dialogs)) {
    await page.evaluate(ask);
    await page.locator("#notification").waitFor();
    problems.push(...(await textProblemsOf(page, `${languageKey}-${kind}`)));
    await page.evaluate(() => m.Notifications.__reset());
    // Otherwise the wait for the next dialog could be met by the one that is just closing.
    await page.locator("#notification").waitFor({ state: "hidden" });
  }
  for (const shown of ["taskDetails", "taskForm"]) {
    // Comes last, because it overwrites captions and uncovers buttons by hand, and nothing puts
    // them back.
    await page.evaluate(showStopMenu, shown);
    problems.push(...(await textProblemsOf(page, `${languageKey}-${shown}`)));
  }
  expect(problems).toEqual([]);
});

test("a language that can't be fetched is told of, and comes at the next try", async () => {
  const dutch = /dutch/;
  const { page } = await browser.open("uiFF", async (page) => {
    await choose("nl")(page);
    await page.route(dutch, (route) => route.abort());
  });
  await page.getByText("Nederlands could not be loaded").waitFor();
  await page.getByRole("button", { name: "OK" }).tap();
  // The app goes on in English when Dutch is not to be had.
  await page.getByText("Enter your account details below.").waitFor();
  await page.unroute(dutch);
  await page.evaluate(() => {
    // Choosing the language again is the next try; it works now that the route no longer stops the
    // request.
    m.Translations.ChosenLanguageKey = "nl";
  });
  await page.getByText("Vul hieronder je gegevens in.").waitFor();
});
