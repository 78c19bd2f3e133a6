import type { NavigationKey } from '@/utils/timeline/navigation/keys';

const SUPPRESSION_WINDOW_MS = 5000;

/**
 * A verse can be heard twice over: by its reference, and by the words of its slide. Whichever came first keeps the
 * verse for five seconds, so that the two don't both move the screens.
 */
export class ResultCoordinator {
  private slideAdvances = new Map<string, number>();
  private verseDetections = new Map<string, number>();

  recordSlideAdvance(reference: string): void {
    this.slideAdvances = withNow(this.slideAdvances, reference);
  }

  recordVerseDetection(reference: string, slideKey?: NavigationKey): void {
    this.verseDetections = withNow(this.verseDetections, reference, slideKey);
  }

  shouldSuppressVerseDetection(reference: string): boolean {
    return isRecent(this.slideAdvances.get(reference));
  }

  shouldSuppressSlideAdvance(slideKey: NavigationKey, reference?: string): boolean {
    return [slideKey, reference].some((name) => name && isRecent(this.verseDetections.get(name)));
  }

  reset(): void {
    this.slideAdvances.clear();
    this.verseDetections.clear();
  }
}

const isRecent = (at = -Infinity) => performance.now() - at < SUPPRESSION_WINDOW_MS;

function withNow(
  records: ReadonlyMap<string, number>,
  ...names: (string | undefined)[]
): Map<string, number> {
  const recent = [...records].filter(([, at]) => isRecent(at));
  return new Map([...recent, ...names.flatMap((name) => (name ? [[name, performance.now()] as const] : []))]);
}
