import { execSynchronizedAsyncAction } from "../../helpers/timers";
import { Test, TestGroup } from "../runner/registration";
import { TestGroupBase } from "../runner/TestGroupBase";

const contenders = 1000;

@TestGroup
export class HelperTests extends TestGroupBase {
  constructor() {
    super("Helper tests", "Tests the a range of helper functions");
  }

  /** Many want the same lock at once: one at a time gets it, in the order in which they have asked. */
  @Test({
    Name: "TimerHelper.execSynchronizedAsyncAction",
    Description: "Makes sure the synchronizer lock, works as aspected",
    MaxDurationMs: 8000,
  })
  async execSynchronizedAsyncAction() {
    const results: number[] = [];
    let holders = 0;
    const aMoment = async () => {
      for (let turns = Math.floor(Math.random() * 3); turns > 0; turns--) await nextTurn();
    };
    const contend = async (i: number) => {
      const unlock = await execSynchronizedAsyncAction("TestLock");
      try {
        this.expect(++holders).toEqual(1);
        await aMoment();
        this.expect(holders).toEqual(1);
        results.push(i);
        await aMoment();
        this.expect(--holders).toEqual(0);
      } finally {
        unlock();
      }
    };
    const order = Array.from({ length: contenders }, (_, i) => i);
    await Promise.all(order.map(contend));
    this.expect(holders).toEqual(0);
    this.expect(results).toEqual(order);
  }
}

/** Everything else that is due comes first. A browser's timer would take 4 ms, too long for so many. */
const nextTurn = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
