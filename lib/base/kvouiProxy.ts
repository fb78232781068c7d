interface Question {
  headerTitle?: string;
  title?: string;
  canCancel?: boolean;
  /** When to show it among other dialogs, and for which questionnaire it is asked: for a screen that minds. */
  whenToShow?: string;
  uniqueId?: string;
}

interface Message extends Question {
  content?: string;
  OKCaption?: string;
}

interface Dialog<Answer> {
  /** Whether the driver has yet to answer it. */
  readonly isOpen: boolean;
  /** Nothing when the driver gave none; rejects with an `EndedError` when nobody will answer. */
  answer(): Promise<Answer | undefined>;
}

/** What library code asks of the interface. The shell satisfies it; the library never imports the shell. */
export interface UiShell {
  /** The text table of the current language; its texts stand in one group for each class. */
  readonly TxtAll: { readonly controllers: Record<string, Record<string, string>> };
  readonly Translations: { readonly Current: { readonly languageKey: string } };
  readonly Notifications: {
    /** There is nothing to refuse, whatever `canCancel` says. */
    showNotification(options: Message & { onMessageRead?: () => void }): Dialog<true>;
    askForConfirmation(
      options: Message & { cancelCaption?: string; onConfirmation?: () => void },
    ): Dialog<true>;
    showInputQuery(
      options: Question & {
        inputType?: "text" | "number" | "date" | "datepicker" | "barcode";
      },
    ): Dialog<string>;
    showSelectList<Item extends object>(
      options: Question & {
        containerCssId?: string;
        collection: readonly Item[];
        columnPropertyNames: readonly (keyof Item & string)[];
      },
    ): Dialog<Item>;
    /** The answer is the name under which the picture reaches the server. */
    showImagePicker(
      options: Question & {
        QuestionnaireKey?: string;
        QuestionnaireHook?: readonly unknown[];
        RideId?: number;
        WaitsWith?: readonly unknown[];
      },
    ): Dialog<string>;
    /** The dialog on the screen. */
    readonly Current?: { cancel(): unknown } | null;
    // Not every screen has these.
    showSingleDigit?(options: Question & { onConfirm(digit: unknown): void }): unknown;
    showThreeDimensions?(options: Question & { onConfirm(dimensions: unknown): void }): unknown;
    /** A button with which the driver answers something else before the question that he is asked. */
    showInterruptButton?(options: { text?: string; icon: string; callback(): void }): unknown;
    clearInterruptButton?(): unknown;
  };
  /** Answers whether there is a page of that name, however it is capitalised. */
  openPageNamed(name: string): boolean;
  /** There once a session begins. */
  readonly Task?: {
    checkForUncompletedTasksAndEndShift(): void;
  };
}

let shell: Partial<UiShell> = {};

export function setKvoUILib(kvoUILib: UiShell) {
  shell = kvoUILib;
}

export const kvouiProxy = {
  /** The interface shell; an empty record until start-up has created it. */
  kvoUiLib: (): Partial<UiShell> => shell,
};
