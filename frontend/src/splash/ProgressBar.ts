const TRICKLE_INTERVAL_MS = 150;
/** Only a real milestone takes the bar further. */
const TRICKLE_CAP = 98;

/** Eases towards the last milestone and creeps on between milestones, so that it never stands still. */
export class ProgressBar {
  private milestone = 0;
  private trickled = 3;
  private shown = 0;
  private isDrawing = false;
  private readonly trickleTimer = setInterval(() => this.trickle(), TRICKLE_INTERVAL_MS);

  constructor(private readonly draw: (percent: number) => void) {
    this.startDrawing();
  }

  reach(percent: number): void {
    this.milestone = percent;
    if (percent >= 100) clearInterval(this.trickleTimer);
  }

  /** From here on the bar shows real progress only. `jump` skips the easing, which would crawl backwards. */
  follow(percent: number, { jump }: { jump: boolean }): void {
    clearInterval(this.trickleTimer);
    this.milestone = percent;
    this.trickled = percent;
    if (jump) this.shown = percent;

    this.startDrawing();
  }

  private trickle(): void {
    const from = Math.max(this.trickled, this.milestone);
    const step = (1 - from / 100) * (0.4 + 0.6 * Math.random()) * 1.8;
    this.trickled = Math.min(from + step, TRICKLE_CAP);
  }

  private startDrawing(): void {
    if (!this.isDrawing) this.drawFrame();
  }

  private drawFrame(): void {
    const target = Math.max(this.milestone, this.trickled);
    const isFinishing = target >= 100;

    this.shown += (target - this.shown) * (isFinishing ? 0.35 : 0.2);
    if (isFinishing && this.shown > 99) this.shown = 100;
    this.draw(this.shown);

    this.isDrawing = this.shown < 100;
    if (this.isDrawing) requestAnimationFrame(() => this.drawFrame());
  }
}
