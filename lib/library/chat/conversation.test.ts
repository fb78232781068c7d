/*
 * Plays random days of chat between an office and two drivers who share a phone, and compares what
 * was written with what arrived. Conversation counts the texts in written as they are sent, and
 * received reads back what the simulated company and phone hold. One seed decides the events, the
 * pauses and the losses, so a failing story can be played again. Once the random steps are over
 * the faults are lifted, and the drivers log in by turns to be compared.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DriverOnTheRoad } from "../../testing/driverOnTheRoad";
import { settle } from "../../testing/memorySession";
import { seededRandom, seedsUpTo } from "../../testing/seededRandom";
import type { EoChatMessage } from "./EoChatMessage";
import { inOrder } from "./inOrder";

const minute = 60_000;

// Months count from 0, so the clock starts on 1 April 2027 at 8:00 local time, the same for each
// seed.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 3, 1, 8) });
  vi.spyOn(console, "warn").mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const textsOf = (messages: readonly EoChatMessage[]) => messages.map(({ ChatMessage }) => ChatMessage);

/** Two drivers who share a phone, and their office. Each text says who wrote the how manieth. */
class Conversation {
  /**
   * Set by begin, which has to run before anything else is called here.
   */
  driver!: DriverOnTheRoad;
  readonly drivers = ["user", "anna"] as const;
  /**
   * A driver's own texts stand under his login name, those of the office under "to" and that name.
   * The test looks them up by the same keys.
   */
  readonly written: Record<string, string[]> = { user: [], anna: [], "to user": [], "to anna": [] };

  async begin() {
    const addColleague = ({ Operators }: DriverOnTheRoad["company"]) => {
      const [first] = Operators;
      // The colleague needs an id of her own: received tells the drivers' texts apart at the
      // office by OperatorId.
      if (first) Operators.push({ ...first, LoginName: "anna", OperatorId: 2, UserId: 2 });
    };
    this.driver = new DriverOnTheRoad(addColleague);
    // It waits for their first login.
    for (const name of this.drivers) this.officeWrites(name);
    await this.driver.startApp();
    return this;
  }

  get chat() {
    return this.driver.session.Chat;
  }

  get name() {
    return this.driver.session.UserName;
  }

  driverWrites() {
    this.chat.sendNewChatMessage(this.#next(this.name));
  }

  /**
   * One text per call, the first unread one, so some may stay unread until the end. Without an
   * unread text nothing happens.
   */
  driverReads() {
    const unread = this.chat.Items.find(({ Inbound, IsRead }) => Inbound && !IsRead);
    if (unread) this.chat.confirmAsRead(unread.MessageId);
  }

  officeWrites(name: string) {
    const operatorId = this.driver.company.lookupOperator(name)?.OperatorId ?? 0;
    this.driver.office.sendChatMessage(operatorId, this.#next(`to ${name}`));
  }

  /** What the office wrote last also comes as a push message. */
  push(name: string) {
    const operatorId = this.driver.company.lookupOperator(name)?.OperatorId;
    const last = this.driver.company.ChatMessages.findLast(
      ({ Inbound, OperatorId }) => !Inbound && OperatorId === operatorId,
    );
    if (!last) return;
    const { MessageId: mid, MomentSent: moment, ChatMessage: message } = last;
    // The text names its addressee in uid, who need not be the one logged in: a push for anna may
    // reach the phone while user has it.
    const additional = JSON.stringify({ cid: this.driver.session.CompanyId, uid: name, mid, moment });
    this.driver.pushMessaging.send({ message, additional });
  }

  /**
   * The number follows from the texts already there: after "user 1" and "user 2" comes "user 3".
   */
  #next(who: string): string {
    const texts = this.written[who] ?? [];
    texts.push(`${who} ${texts.length + 1}`);
    return texts.at(-1) ?? "";
  }

  /**
   * The default is worked out before the session stops, while its UserName is still that of the
   * driver who leaves.
   */
  async changeDriver(name = this.drivers.find((other) => other !== this.name)) {
    void this.driver.session.stop();
    await settle();
    await this.driver.logIn(name);
  }

  /** What arrived at the office of one driver, and what at him of the office. */
  received(name: string) {
    const operatorId = this.driver.company.lookupOperator(name)?.OperatorId;
    const ofDriver = this.driver.company.ChatMessages.filter(({ OperatorId }) => OperatorId === operatorId);
    // Only the phone's list is sorted. That of the office is taken as it lies, so texts that came
    // in the wrong order there show up in the comparison.
    const atDriver = inOrder(this.chat.Items);
    // Inbound depends on who holds the record: at the office it marks what the driver wrote, on
    // the phone what the office wrote.
    return {
      byOffice: textsOf(ofDriver.filter(({ Inbound }) => Inbound)),
      readAtOffice: textsOf(ofDriver.filter(({ Inbound, IsRead }) => !Inbound && IsRead)),
      byDriver: textsOf(atDriver.filter(({ Inbound }) => Inbound)),
      readByDriver: textsOf(atDriver.filter(({ Inbound, IsRead }) => Inbound && IsRead)),
    };
  }
}

test.each(seedsUpTo(5))(
  "whatever happens to the phone and the line in conversation %i, each text arrives once, in order and at whom it was for",
  async (seed) => {
    const random = seededRandom(seed);
    // The app's own calls of Math.random draw from the same sequence as the test, otherwise a seed
    // wouldn't repeat its story.
    vi.spyOn(Math, "random").mockImplementation(random);
    const talk = await new Conversation().begin();
    const { driver } = talk;
    const { network } = driver;
    const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
    const story = [`Conversation ${seed}`];
    const events: Record<string, () => unknown> = {
      "the driver writes": () => talk.driverWrites(),
      "the driver writes twice": () => [talk.driverWrites(), talk.driverWrites()],
      "the driver reads": () => talk.driverReads(),
      "the office writes": async () => {
        talk.officeWrites(pick(talk.drivers));
        // What it writes within one second has no order where one text comes by push message.
        await settle(1000);
      },
      "a push message arrives": () => talk.push(pick(talk.drivers)),
      "the line breaks": () => network.cut(),
      "the network comes or goes": () => {
        network.isOnline = !network.isOnline;
        network.cut();
      },
      "answers get lost": () => {
        // The rate holds until this event comes again. With 0 no frame is lost, as random() is
        // never below it; with 0.3 about three in ten are.
        const lost = pick([0, 0.3]);
        network.passFrame = (frame) => (random() < lost ? "" : frame);
      },
      "the app is killed": () => driver.session.hasUnstoredWork || driver.restartApp(),
      "the phone is full or has room": () => {
        driver.store.isFull = !driver.store.isFull;
      },
      "another driver takes the phone": () => talk.changeDriver(),
    };
    for (let step = 0; step < 60; step++) {
      if (!driver.session.Started) await driver.logIn(pick(talk.drivers));
      // Until the session's data is loaded, only the network changes. That also lets a login go on
      // that began without a line.
      const name = driver.session.SessionDataLoaded ? pick(Object.keys(events)) : "the network comes or goes";
      story.push(`${driver.session.UserName}: ${name}`);
      await events[name]?.();
      // After a pause of 0 the next event meets work that is still under way; a minute gives
      // retries and timers their turn.
      await settle(pick([0, 10, 1000, minute]));
    }
    Object.assign(network, { isOnline: true, passFrame: (frame: string) => frame });
    driver.store.isFull = false;
    network.cut();
    // Each driver comes back a second time, which shows that another login neither repeats a text
    // nor loses one.
    for (const name of [...talk.drivers, ...talk.drivers]) {
      await talk.changeDriver(name);
      await settle(15 * minute);
      const { written } = talk;
      const { byOffice, readAtOffice, byDriver, readByDriver } = talk.received(name);
      // How many texts were read is up to chance, so the office is held against the phone and not
      // against written. The story is printed when they differ.
      expect({ byOffice, byDriver, readAtOffice }, story.join("\n")).toEqual({
        byOffice: written[name],
        byDriver: written[`to ${name}`],
        readAtOffice: readByDriver,
      });
    }
  },
);
