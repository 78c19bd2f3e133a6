import type { LiveSlide } from '@shared/frames/liveSlide';
import type { Presentable } from '@/utils/timeline/navigation/projection';
import type { Operator } from './operator';

export type PresentOutcome =
  | { status: 'presented' | 'superseded' }
  /** Nothing changed on the screens, and the slide that was live still is. */
  | { status: 'refused' | 'failed'; reason: string };

export interface PresentOptions {
  operator?: Operator | null;
  /** Nobody has asked for it just now: a loop's own step, or the live slide once more after an edit. */
  isByItself?: boolean;
}

export interface LivePresenter {
  convertToLiveSlide(item: Presentable): Promise<LiveSlide | null>;
  presentSlide(
    slide: LiveSlide,
    isSuperseded?: () => boolean,
    options?: PresentOptions,
  ): Promise<PresentOutcome>;
  /** Resolves once no slide is on its way to the screens, whoever asked for it. */
  presentationsSettled(): Promise<void>;
}

let presenter: LivePresenter | null = null;

export function setLivePresenter(installed: LivePresenter): void {
  presenter = installed;
}

/** The present pipeline reads the store, so the store's own slices reach it through here. */
export function getLivePresenter(): LivePresenter {
  if (!presenter) throw new Error('The present pipeline is not installed');
  return presenter;
}
