import type { HasQuestionnaires } from "./HasQuestionnaires";

type Operation = (...values: never[]) => unknown;

/**
 * Lets the office ask before a method runs, and keeps it from running. Its hook is made of both names: this one is
 * ["Washing", "Start"].
 *
 *     class WashingPage {
 *       @questionnaireHook
 *       btnStartClick() {}
 *     }
 */
export function questionnaireHook(
  _prototype: { readonly Session: HasQuestionnaires },
  name: string,
  method: { value?: Operation },
) {
  const operation = method.value as Operation;
  method.value = async function (this: { readonly Session: HasQuestionnaires }, ...values: never[]) {
    const area = this.constructor.name.replace(/controller|page/gi, "");
    const action = name.replace(/_|btn|on|click/gi, "");
    if (await this.Session.Questionnaires.triggerHook([area, action])) return operation.apply(this, values);
  };
}
