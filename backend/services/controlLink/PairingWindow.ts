import { randomInt } from 'node:crypto';
import { equalInConstantTime } from './proof';

const PAIRING_WINDOW_MS = 180_000;
const GUESS_BUDGET = 20;
const CODE_DIGITS = 6;

interface OpenWindow {
  code: string;
  expiresAt: number;
  timer: NodeJS.Timeout;
  /** Counted apart, so that nobody on the network can lock out the person at this computer. */
  wrongGuesses: { local: number; network: number };
}

/** The only time a pairing code can succeed. A code that is always valid can always be guessed. */
export class PairingWindow {
  private window: OpenWindow | null = null;

  constructor(private readonly onChange: () => void) {}

  open(): void {
    clearTimeout(this.window?.timer);

    this.window = {
      code: String(randomInt(10 ** CODE_DIGITS)).padStart(CODE_DIGITS, '0'),
      expiresAt: Date.now() + PAIRING_WINDOW_MS,
      timer: setTimeout(() => this.close(), PAIRING_WINDOW_MS).unref(),
      wrongGuesses: { local: 0, network: 0 },
    };
    this.onChange();
  }

  close(): void {
    if (!this.window) return;

    clearTimeout(this.window.timer);
    this.window = null;
    this.onChange();
  }

  view(): Pick<OpenWindow, 'code' | 'expiresAt'> | null {
    return this.current();
  }

  check(guess: string, fromThisComputer: boolean): 'right' | 'wrong' | 'locked' | 'closed' {
    const window = this.current();
    if (!window) return 'closed';

    const peer = fromThisComputer ? 'local' : 'network';
    if (window.wrongGuesses[peer] >= GUESS_BUDGET) return 'locked';

    if (!equalInConstantTime(window.code, guess)) {
      window.wrongGuesses[peer]++;
      return 'wrong';
    }
    this.close();
    return 'right';
  }

  private current(): OpenWindow | null {
    // The timer fires late when the computer has slept.
    if (this.window && Date.now() >= this.window.expiresAt) this.close();
    return this.window;
  }
}
