/*
 * Holds the latest reading of the displays and finds the one that best fits a rectangle. Each
 * update compares the new reading with the last by display id and emits removals first, then
 * additions and changes. Until a first reading with a display in it has arrived, asking for the
 * primary or a matching display throws.
 */
import { isDeepStrictEqual } from 'node:util';
import type { DisplayEvents, ShellDisplay, ShellDisplays } from '../displays';
import type { Rectangle } from '../windows';
import { Emitter } from './Emitter';

const METRICS = ['bounds', 'workArea', 'scaleFactor'] as const;

/** The area two rectangles share or, when they are apart, their distance as a negative number. */
function closeness(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  if (width > 0 && height > 0) return width * height;
  // Gaps of 30 across and 40 down give -50, so any overlap beats any distance, and the nearer of
  // two distant displays wins.
  return -Math.hypot(Math.min(width, 0), Math.min(height, 0));
}

/** The attached displays, primary first, with events derived from one reading to the next. */
export class DisplayList extends Emitter<DisplayEvents> implements ShellDisplays {
  #displays: ShellDisplay[] = [];

  getAllDisplays(): ShellDisplay[] {
    return [...this.#displays];
  }

  getPrimaryDisplay(): ShellDisplay {
    const [primary] = this.#displays;
    if (!primary) throw new Error('Displays cannot be read before the shell is ready');
    return primary;
  }

  getDisplayMatching(area: Rectangle): ShellDisplay {
    // Only a strictly better display replaces the best so far, so a tie goes to the primary.
    return this.#displays.reduce(
      (best, display) => (closeness(display.bounds, area) > closeness(best.bounds, area) ? display : best),
      this.getPrimaryDisplay(),
    );
  }

  update(displays: ShellDisplay[]): void {
    const before = this.#displays;
    // Replaced before any event goes out, so that listeners who ask for the displays see the new
    // ones.
    this.#displays = displays;

    for (const old of before) {
      if (!displays.some(({ id }) => id === old.id)) this.emit('display-removed', old);
    }

    for (const display of displays) {
      const old = before.find(({ id }) => id === display.id);
      const changed = METRICS.filter((metric) => !isDeepStrictEqual(old?.[metric], display[metric]));
      if (!old) this.emit('display-added', display);
      else if (changed.length > 0) this.emit('display-metrics-changed', display, changed);
    }
  }
}
