import { EntityBase } from "../../base/EntityBase";
import { field, registered, sealed } from "../../helpers/fieldRegistry";
import { type Comparison, ensureArray, type Selector } from "./expressions";

/** A point of the driver's work, or a value that the app names, at which a question comes up by itself. */
@sealed
export class EoQuestionTrigger extends EntityBase {
  /** "Hook" or "Equals"; others never come up. */
  @field("string") TriggeredByType = "Hook";
  /** How the hook begins, or the name of the value and what it has to be. */
  @field() Content: readonly unknown[] = [];
}

/** Leads from an answer to further questions. */
@sealed
export class EoQuestionCondition extends EntityBase {
  #values: readonly unknown[] = [];

  @field("EoQuestion") Questions: EoQuestion[] = [];
  @field() QuestionKeys: readonly string[] = [];
  /**
   * "Any", "Equals", "Comparison", "Regex", "GT", "LT", "Always" or "All". "PersistentButton" leads nowhere by itself: its
   * questions stand behind a button, for the driver to answer in between.
   */
  @field("string") TriggerType?: string;
  /** Where the tested values come from, if not from the answer. */
  @field() LeftHandSelector: Selector = [];
  /** Where they are compared with something else than `Value`. */
  @field() RightHandSelector: Selector = [];
  @field() Comparison: readonly Comparison[] = [];

  @field()
  get Value(): readonly unknown[] {
    return this.#values;
  }

  /** The office may write a single value without its list. */
  set Value(value: unknown) {
    this.#values = ensureArray(value);
  }
}

@sealed
export class EoQuestionOptions extends EntityBase {
  @field() Value?: unknown;
  @field("string") Title?: string;
}

@sealed
export class EoQuestionSideEffect extends EntityBase {
  /** "Cancel" keeps the driver from his action, "GoTo" opens a page. */
  @field("string") SideEffectType?: string;
  @field() Value?: unknown;
}

/** Takes the choices of a question from a list: which, and which properties of its items. */
interface OptionsSource {
  readonly Selector: Selector;
  readonly Mapping: { readonly Title: string; readonly Value: string };
}

/** A question as the office defined it. Which of the fields count depends on its type. */
@registered
@sealed
export class EoQuestion extends EntityBase {
  /** It comes up by itself when all triggers of one of these groups match. */
  @field(EoQuestionTrigger, 2) TriggeredBy: EoQuestionTrigger[][] = [];
  @field("string") Key?: string;
  @field("string") QuestionType = "Alert";
  @field("string") Title?: string;
  @field("string") Message = "";
  @field() MessageSelector: Selector = [];
  @field("string") InputType = "text";
  /** For the dialogs: this app asks one question after the other, and needs none. */
  @field("string") WhenToShow = "last";
  /** Of the button behind which it waits. */
  @field("string") Icon = "";
  @field(EoQuestionCondition) Triggers: EoQuestionCondition[] = [];
  @field(EoQuestionOptions) Options: EoQuestionOptions[] = [];
  @field() OptionsSelector: readonly OptionsSource[] = [];
  @field(EoQuestionSideEffect) SideEffect: EoQuestionSideEffect[] = [];
  @field("string") RequestType?: string;
  @field() RequestParams: readonly Readonly<Record<string, unknown>>[] = [];
  @field() FunctionSelector: readonly string[] = [];
  @field() FunctionArguments: readonly { readonly Selector?: Selector; readonly Value?: unknown }[] = [];
  @field() Comparisons: readonly Comparison[] = [];
  @field() AnswerSelector: Selector = [];
  @field() AnswerValue?: unknown;
  /** The answer only decides how it goes on. */
  @field() DontSend = false;
  // The office may write them, and nothing depends on them.
  @field() Multiple?: boolean;
  @field(EoQuestionCondition) Validation: EoQuestionCondition[] = [];
}
