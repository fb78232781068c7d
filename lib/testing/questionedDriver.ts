import { onTestFinished } from "vitest";
import { EndedError } from "../base/KVOError";
import { setKvoUILib } from "../base/kvouiProxy";
import { DriverOnTheRoad } from "./driverOnTheRoad";

interface Question {
  readonly title: string;
  readonly collection?: readonly { readonly Title?: unknown }[];
  readonly [option: string]: unknown;
}

/** The dialogs in which the driver answers the office's questions. */
export class QuestionDialogs {
  /** The title of each question that he saw. */
  readonly asked: string[] = [];
  #open?: { question: Question; answer: (value: unknown) => void; drop: () => void };

  get open(): Question | undefined {
    return this.#open?.question;
  }

  /** From a list he chooses by title. */
  answer(value?: unknown) {
    const { question, answer } = this.#take();
    answer(question.collection?.find(({ Title }) => Title === value) ?? value);
  }

  drop() {
    this.#take().drop();
  }

  /** With its session or its app the dialog is gone. */
  forget() {
    this.#open = undefined;
  }

  readonly show = (question: Question) => {
    this.asked.push(question.title);
    const answer = new Promise((answer, reject) => {
      this.#open = { question, answer, drop: () => reject(new EndedError("The dialog")) };
    });
    return { answer: () => answer };
  };

  #take() {
    const open = this.#open;
    if (!open) throw new Error("Nobody asks the driver.");
    this.#open = undefined;
    return open;
  }
}

/** A driver on the road whose office has these questions. */
export async function questionedDriver(questions: readonly object[]) {
  const dialogs = new QuestionDialogs();
  const { show } = dialogs;
  const openedPages: string[] = [];
  setKvoUILib({
    Notifications: {
      showNotification: show,
      showInputQuery: show,
      showSelectList: show,
      showImagePicker: show,
    },
    openPageNamed: (name: string) => openedPages.push(name) > 0,
  } as never);
  onTestFinished(() => setKvoUILib({} as never));
  const driver = new DriverOnTheRoad();
  driver.company.CompanySettings.assign({ VersionKarvo: "2020.2.27.#0", QuestionnaireId: 28 });
  driver.company.Questionnaires.assign({ QuestionnaireId: 28, Questionnaires: JSON.stringify(questions) });
  return { driver: await driver.startApp(), dialogs, openedPages };
}
