/** Shows in a label how much time has passed. */
export class StopWatch {
  #timer = 0;
  #startTime = Date.now();
  #label?: HTMLElement;

  start(label: HTMLElement, startTime = Date.now()) {
    // A second start replaces the first timer, or two would write to the label.
    window.clearInterval(this.#timer);
    this.#label = label;
    this.#startTime = startTime;
    this.#write();
    // A little less than a second, so that a late tick does not easily skip one.
    this.#timer = window.setInterval(() => this.#write(), 900);
  }

  stop() {
    window.clearInterval(this.#timer);
    this.#timer = 0;
    this.#write();
  }

  #write() {
    if (this.#label) this.#label.textContent = elapsedTime(Date.now() - this.#startTime);
  }
}

/** "1:05", or "2:01:05" after an hour. */
function elapsedTime(milliseconds: number): string {
  // A start in the future shows as "0:00"; 3,665,000 ms become 3665 seconds, then 1, 1 and 5:
  // "1:01:05".
  const seconds = Math.max(0, Math.floor(milliseconds / 1000));
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  const parts = hours ? [hours, minutes, seconds % 60] : [minutes, seconds % 60];
  return parts.map((part, i) => (i ? `${part}`.padStart(2, "0") : part)).join(":");
}
