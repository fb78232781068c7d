import { html, nothing, render } from "lit-html";
import { testRunState } from "../../lib/base/testRunState";
import { stopRun } from "../../lib/selftest/runner/stop";
import { storedRun } from "../../lib/selftest/runner/storedRun";
import { StopWatch } from "./StopWatch";
import { testRunTexts } from "./testRunTexts";

/** All by which somebody could work with the app. */
const inputs = [
  ...["pointerdown", "pointerup", "touchstart", "touchend", "mousedown", "mouseup", "click", "dblclick"],
  ...["keydown", "keypress", "keyup", "beforeinput", "paste", "wheel", "contextmenu"],
];

const bar = document.createElement("aside");
bar.id = "testRun";
const time = document.createElement("time");

/**
 * Says for as long as the page lives that a test runs, and keeps people from an app that looks like a driver's: what they
 * wrote would be gone with the test's data. The tests tap by script, which gets through.
 */
export function showTestRun() {
  if (bar.isConnected) return;
  for (const input of inputs) window.addEventListener(input, keepOut, { capture: true, passive: false });
  document.body.append(bar);
  new StopWatch().start(time, storedRun.currentTestrunReport?.StartTime);
  draw();
  window.setInterval(draw, 500);
}

function keepOut(event: Event) {
  // Of a label that a script has clicked, the iPhone's browser hands on a click as if a person had made it. But only a
  // person's are counted.
  const isHandedOn = event instanceof MouseEvent && event.type === "click" && event.detail === 0;
  const isOfTest = !event.isTrusted || isHandedOn || Date.now() < testRunState.RemoteTapsUntil;
  if (isOfTest || bar.contains(event.target as Node)) return;
  event.stopImmediatePropagation();
  event.preventDefault();
}

function draw() {
  const { currentTestRunOptions, currentTestrunReport, isStopped } = storedRun;
  const { running, hint, stop, ending } = testRunTexts();
  const isEnding = isStopped || !currentTestRunOptions;
  const group = currentTestrunReport?.Groups.at(-1)?.Name;
  const button = html`<button type="button" class="button" @click=${stopRun}>${stop}</button>`;
  const content = html`
    <p><strong>${group ? `${running}: ${group}` : running}</strong> ${time}<br>${isEnding ? ending : hint}</p>
    ${isEnding ? nothing : button}`;
  render(content, bar);
}
