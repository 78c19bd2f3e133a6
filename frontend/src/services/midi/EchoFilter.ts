const ECHO_WINDOW_MS = 300;
const MAX_ENTRIES = 64;

/** Recognises a lighting note that a loopback port hands straight back, so that it is not taken for a button. */
export class EchoFilter {
  private sent: Array<{ portName: string; bytes: string; at: number }> = [];

  recordSent(portName: string, bytes: readonly number[], at: number): void {
    this.sent = [...this.sent, { portName, bytes: bytes.join(), at }].slice(-MAX_ENTRIES);
  }

  /** Each note that was sent excuses one echo. */
  isOwnEcho(portName: string, bytes: readonly number[], at: number): boolean {
    this.sent = this.sent.filter((entry) => at - entry.at <= ECHO_WINDOW_MS);

    const index = this.sent.findIndex((entry) => entry.portName === portName && entry.bytes === bytes.join());
    if (index >= 0) this.sent.splice(index, 1);
    return index >= 0;
  }
}
