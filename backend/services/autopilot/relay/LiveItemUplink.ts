import type { LiveItemKind } from '@cloud/autopilot/clientFrames';

/** What the page last said is on the screens. */
export interface LiveItem {
  kind: LiveItemKind | null;
}

/** Tells one session of the relay what is on the screens: once it has asked, and then at every change. */
export class LiveItemUplink {
  private isAsked = false;
  private lastSent: LiveItemKind | null = null;

  constructor(
    private readonly liveItem: Readonly<LiveItem>,
    private readonly send: (kind: LiveItemKind) => boolean,
  ) {}

  /** The relay asks. It knows nothing yet, whatever it was told before. */
  answer(): void {
    this.isAsked = true;
    this.resend();
  }

  /** Another session begins, which will ask for itself. */
  reset(): void {
    this.isAsked = false;
  }

  /** What was sent before may have been lost. */
  resend(): void {
    this.lastSent = null;
    this.sync();
  }

  sync(): void {
    const { kind } = this.liveItem;
    if (!this.isAsked || kind === null || kind === this.lastSent) return;
    if (this.send(kind)) this.lastSent = kind;
  }
}
