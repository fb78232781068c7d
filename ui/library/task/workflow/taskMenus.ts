/** The buttons with which a driver moves through his stop. Each page of a stop has its own copy of them. */
import { $ } from "../../../helpers/elements";
import { letNobodyTapUnseen } from "../../../helpers/gestures";
import { preventDefault } from "../../../helpers/uihelpers";
import type { MenuLayout } from "./menuLayout";

export function insertTaskMenus() {
  const [template] = $("#taskContextMenuTemplate").all;
  if (!(template instanceof HTMLTemplateElement)) return;
  for (const place of $(".contextHeader .insertedMenus")) place.append(template.content.cloneNode(true));
  template.remove();
  // What there is at a stop the driver may look at before he works there.
  const [preview] = $("#taskDetails .taskPreviewButtons").all;
  for (const buttons of $(":is(#colli, #packaging) .taskbuttons")) {
    if (preview) buttons.after(preview.cloneNode(true));
  }
}

/** Of these two pages' buttons only those for a stop on which the driver works show, or only the others. */
export function markStarted(isStarted: boolean) {
  $("#colli, #packaging").toggleClass("taskStarted", isStarted);
}

export function showMenu(layout: MenuLayout) {
  $(".btnPrevious").setShown(layout.isOfStop);
  $(".contextHeader .btnTaskForm").setShown(layout.form);
  $(".contextHeader .btnSetSignature").setShown(layout.signature);
  $(".contextHeader .btnColli").setShown(layout.goods);
  $(".contextHeader .btnPackaging").setShown(layout.packaging);
  $(".contextHeader .btnTakePicture").setShown(layout.pictures);
  $("#zizuButton").setShown(layout.freightNote);
}

export const showGoodsCount = (count: number) => $(".lbColliCount").text(count ? String(count) : "");

export function orderPageButtons(places: ReadonlyMap<string, number>) {
  for (const [page, place] of places) {
    for (const button of $(`.taskButton.${page}`).toggleClass("first-of-flow", place === 1)) {
      button.style.order = String(place);
    }
  }
}

/** The button's meaning has changed: a second tap was still for the former one. */
export function guardNextButton() {
  for (const button of $(".btnTaskNext")) letNobodyTapUnseen(button);
}

export function showNextButton(caption: string, isEnabled: boolean) {
  $(".btnTaskNext").setDisabled(!isEnabled);
  $(".lbTaskNext").text(caption);
}

export function showProblemButton(isShown: boolean) {
  $(".btnTaskCompleteWithProblem").setShown(isShown);
}

/** Why the driver can't start the stop; nothing hides the line. */
export function showWarning(text: string) {
  $(".lbWarningMessage").text(text).toggleClass("hidden", !text);
}

/**
 * Reacts to such buttons wherever they are, also to those that come later. The pages to which they lead hear nothing of
 * the tap.
 */
export function onTapOf(selector: string, react: () => unknown, type: "tap" | "vtap" = "vtap") {
  for (const app of $(".app")) {
    app.addEventListener(
      type,
      (tap) => {
        if (!(tap.target as Element).closest(selector)) return;
        preventDefault(tap);
        react();
      },
      { capture: true },
    );
  }
}
