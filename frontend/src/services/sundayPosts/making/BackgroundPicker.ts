/*
 * Picks the backgrounds for a week's posts, one call per picture. Earlier pictures become history
 * entries when the picker is built, and each successful pick then adds to that history and to the
 * keys and families used this week, which the next pick is given. The order of the calls therefore
 * matters, and one picker must serve the whole week.
 */
import { zonedParts } from '@shared/utils/zonedTime';
import {
  type BackgroundRequest,
  pickBackground,
  repeatKeyOf,
} from '@/utils/sundayPosts/picture/pickBackground';
import type { PostSizeId } from '@/utils/sundayPosts/picture/postPicture';
import { isThemedOn } from '@/utils/sundayPosts/picture/seasons';
import type { PostBackground } from '../backgrounds/postBackgrounds';
import type { DraftItem } from '../writing/draftItem';
import type { PastPicture } from './MakingDependencies';

interface PictureToCome {
  item: DraftItem;
  size: PostSizeId;
  dueAt: string;
  /** Which of several equally good backgrounds it gets. */
  seed: string;
  /** Also look at what the writer had in mind. */
  withBrief: boolean;
}

/** Chooses the backgrounds of a week, one after the other, so that none comes twice and each differs from earlier weeks. */
export class BackgroundPicker {
  readonly #backgrounds: readonly PostBackground[];
  readonly #timeZone: string | null;
  readonly #history: BackgroundRequest['history'][number][];
  readonly #usedThisWeek: string[] = [];
  readonly #usedFamilies: string[] = [];

  constructor(backgrounds: readonly PostBackground[], past: readonly PastPicture[], timeZone: string | null) {
    this.#backgrounds = backgrounds;
    // The history entries are worked out with this time zone, so it has to be set before they are
    // built.
    this.#timeZone = timeZone;
    this.#history = past.map(({ backgroundId, dueAtMs }) =>
      this.#pastPick(
        backgrounds.find(({ id }) => id === backgroundId),
        dueAtMs,
      ),
    );
  }

  /** Null when there is none left to choose. */
  pick({ item, size, dueAt, seed, withBrief }: PictureToCome): PostBackground | null {
    const { post, source } = item;
    const dueAtMs = Date.parse(dueAt);
    const choice = pickBackground(this.#backgrounds, {
      postType: source.type,
      size,
      text: source.words,
      brief: withBrief ? post.picture : undefined,
      serviceLook: { temp: [], light: [], mood: [] },
      date: zonedParts(dueAtMs, this.#timeZone),
      dueAtMs,
      history: this.#history,
      usedThisWeek: this.#usedThisWeek,
      usedFamilies: this.#usedFamilies,
      tieBreakSeed: seed,
    });
    // A post without a background is entered too, with a null key, so its time still stands in the
    // history. The entry is added after the choice, which would otherwise find itself among the
    // earlier ones.
    this.#history.push({ repeatKey: choice?.repeatKey ?? null, dueAtMs, themed: choice?.themed ?? false });
    if (!choice) return null;

    this.#usedThisWeek.push(choice.repeatKey);
    this.#usedFamilies.push(choice.candidate.family);
    return choice.candidate;
  }

  /**
   * For a background that is not in the list, just the time is kept. Otherwise its season is
   * judged by the date on which that picture was due, not by today.
   */
  #pastPick(background: PostBackground | undefined, dueAtMs: number): BackgroundRequest['history'][number] {
    if (!background) return { repeatKey: null, dueAtMs, themed: false };

    const { season } = background.labels;
    const themed = season !== undefined && isThemedOn(season, zonedParts(dueAtMs, this.#timeZone));
    return { repeatKey: repeatKeyOf(background), dueAtMs, themed };
  }
}
