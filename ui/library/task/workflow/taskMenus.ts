import { $ } from "../../../helpers/elements";

/** Gives each page of a stop its own buttons to the other pages and to the next step. */
export function insertTaskMenus() {
  const [template] = $("#taskContextMenuTemplate").all;
  if (!(template instanceof HTMLTemplateElement)) return;
  for (const place of $(".contextHeader .insertedMenus")) place.append(template.content.cloneNode(true));
  template.remove();
}
