/*
 * Picks one photo in three passes: it drops what may not be shown, narrows the rest by mood and
 * season, and ranks what remains. Eligibility is worked out once per candidate and carried along
 * with it, because both the seasonal choice and the ranking need to know how long a photo has
 * rested. The subjects of the words and of the brief are likewise settled once, then used for the
 * seasonal comparison and for the score. Nothing is stored here, so the caller must pass the
 * history and the photos of this week.
 */
import type {
  SOCIAL_PICTURE_MOODS,
  SOCIAL_PICTURE_OCCASIONS,
  SOCIAL_PICTURE_SUBJECTS,
} from '@cloud/postWriter';
import type { LocalDate } from '@shared/utils/zonedTime';
import type { BackgroundLabelSet, BackgroundMood } from './backgroundLabels';
import type { PostSizeId, PostType } from './postPicture';
import { isHolidayDay, isHolidaySeason, isThemedOn } from './seasons';
import { subjectsInText } from './textSubjects';

// Chooses the photo of a post: by its words, the season and the mood, and so that a church does not see the same photo
// again for half a year.

interface Candidate {
  id: string;
  /**
   * Identifies the photo in the history, so candidates that share it also share their past uses.
   */
  photoId: string;
  /** Photos that look alike. */
  family: string;
  labels: BackgroundLabelSet;
  /** It suits only this size. */
  size?: PostSizeId;
}

/** What the writer had in mind. */
export interface PictureBrief {
  /**
   * Compared with the season label of a photo, and it goes before the holiday rule.
   */
  occasion?: (typeof SOCIAL_PICTURE_OCCASIONS)[number];
  subjects?: readonly (typeof SOCIAL_PICTURE_SUBJECTS)[number][];
  mood?: (typeof SOCIAL_PICTURE_MOODS)[number];
}

export interface BackgroundRequest {
  postType: PostType;
  size: PostSizeId;
  /** The words on the picture. */
  text: string;
  brief?: PictureBrief;
  /** How the service's own slides looked. */
  serviceLook: { temp: readonly string[]; light: readonly string[]; mood: readonly string[] };
  /** When the post is due, in the church's time zone. */
  date: LocalDate;
  dueAtMs: number;
  /**
   * An entry without a repeatKey matches no photo, but still counts among the latest picks when
   * themed photos are spaced out.
   */
  history: readonly { repeatKey: string | null; dueAtMs: number; themed: boolean }[];
  /**
   * Holds repeat keys, which exclude a photo, whereas a used family only costs it points.
   */
  usedThisWeek: readonly string[];
  usedFamilies: readonly string[];
  /** The same seed always decides alike between photos that are equally good. */
  tieBreakSeed: string;
}

export interface BackgroundChoice<Background> {
  candidate: Background;
  repeatKey: string;
  /** It belongs to the season. */
  themed: boolean;
}

interface Eligible<Background> extends BackgroundChoice<Background> {
  /** Undefined for a photo that was never used. */
  sinceUseMs: number | undefined;
  isFresh: boolean;
}

interface Subjects {
  leading: readonly string[];
  second: readonly string[];
  namesBible: boolean;
}

/**
 * 26 weeks, or 182 days.
 */
const FRESH_AFTER_MS = 26 * 7 * 86_400_000;
const MOST_BRIEF_SUBJECTS = 2;
const MOST_COUNTED_SUBJECTS = 2;
const LATEST_PICKS = 2;

/**
 * Holds in both directions, so each pair is listed once.
 */
const MOOD_CLASHES: readonly (readonly [BackgroundMood, BackgroundMood])[] = [
  ['uplifting', 'somber'],
  ['calm', 'powerful'],
];

/**
 * One leading subject (4) outweighs a full match of look and mood together (1.5 + 2), and also
 * makes up for a repeated family (-3).
 */
const SCORE = {
  ownType: 2,
  otherType: -2,
  look: 0.5,
  leadingSubject: 4,
  secondSubject: 1.5,
  mood: 2,
  bible: 2,
  familyRepeat: -3,
};

export const repeatKeyOf = ({ photoId }: Pick<Candidate, 'photoId'>) => photoId;

function subjectsOf({ postType, text, brief }: BackgroundRequest): Subjects {
  const inWords = subjectsInText(text);
  const inBrief = brief?.subjects?.slice(0, MOST_BRIEF_SUBJECTS) ?? [];
  // The brief normally leads. A verse is led by its own words as soon as they name a subject, and
  // the brief then only adds the smaller score.
  const doWordsLead = inBrief.length === 0 || (postType === 'verse' && inWords.length > 0);
  return {
    leading: doWordsLead ? inWords : inBrief,
    second: doWordsLead ? inBrief : inWords,
    namesBible: [...inWords, ...inBrief].includes('bible'),
  };
}

function eligibleOf<Background extends Candidate>(
  candidates: readonly Background[],
  request: BackgroundRequest,
): Eligible<Background>[] {
  const { size, text, date, dueAtMs, history, usedThisWeek } = request;
  const named = subjectsInText(text);

  return candidates.flatMap((candidate) => {
    const { season, anytime } = candidate.labels;
    const repeatKey = repeatKeyOf(candidate);
    const themed = isThemedOn(season, date);
    // A photo without a season suits any day. One out of season still passes if the words name one
    // of its anytime subjects.
    const suits = !season || themed || anytime.some((subject) => named.includes(subject));
    if ((candidate.size && candidate.size !== size) || usedThisWeek.includes(repeatKey) || !suits) return [];

    // The distance is absolute, so a post already planned for a later date blocks a photo just as
    // a past one does. The nearest use counts: 4 weeks before and 30 weeks after gives 4.
    const uses = history.filter((use) => use.repeatKey === repeatKey);
    const sinceUseMs =
      uses.length > 0 ? Math.min(...uses.map((use) => Math.abs(dueAtMs - use.dueAtMs))) : undefined;
    const isFresh = sinceUseMs === undefined || sinceUseMs >= FRESH_AFTER_MS;
    return { candidate, repeatKey, themed, sinceUseMs, isFresh };
  });
}

/**
 * A missing mood on either side never clashes, since the pairs hold only real moods.
 */
function clashes(mood: BackgroundMood | undefined, wanted: BackgroundMood | undefined): boolean {
  return MOOD_CLASHES.some(
    ([one, other]) => (one === mood && other === wanted) || (one === wanted && other === mood),
  );
}

const countShared = (subjects: readonly string[], others: readonly string[]) =>
  Math.min(MOST_COUNTED_SUBJECTS, subjects.filter((subject) => others.includes(subject)).length);

/** Lets photos of the season come now and then, and on its holidays always. */
function seasonalChoices<Background extends Candidate>(
  eligible: readonly Eligible<Background>[],
  { brief, date, dueAtMs, history }: BackgroundRequest,
  { leading }: Subjects,
): readonly Eligible<Background>[] {
  // Themed photos must be fresh to get any preference here. Stale ones can come back only through
  // the full list.
  const themed = eligible.filter((choice) => choice.themed && choice.isFresh);
  const plain = eligible.filter((choice) => !choice.themed);
  const plainOrAll = plain.length > 0 ? plain : eligible;
  if (themed.length === 0) return plainOrAll;

  const ofOccasion = themed.filter(
    ({ candidate }) => brief?.occasion && candidate.labels.season === brief.occasion,
  );
  if (ofOccasion.length > 0) return ofOccasion;

  const ofHoliday = themed.filter(({ candidate }) => isHolidaySeason(candidate.labels.season));
  if (isHolidayDay(date) && ofHoliday.length > 0) return ofHoliday;

  // Picks due after this post are ignored, so planning out of order does not disturb the rhythm.
  const latest = history
    .filter((pick) => pick.dueAtMs <= dueAtMs)
    .toSorted((a, b) => b.dueAtMs - a.dueAtMs)
    .slice(0, LATEST_PICKS);
  // After a themed pick among the last two, plain photos are preferred, and the whole list serves
  // only if there are none.
  if (latest.some((pick) => pick.themed)) return plainOrAll;

  const simpleScore = ({ candidate: { labels } }: Eligible<Background>) =>
    2 * countShared(labels.subject, leading) + (labels.mood && labels.mood === brief?.mood ? 1 : 0);
  const preferred = ofHoliday.length > 0 ? ofHoliday : themed;
  // Simple scores are at least 0, so the -1 lets the themed photos through when there is no plain
  // one.
  const bestOfRest = Math.max(-1, ...plain.map(simpleScore));
  // If a plain photo fits better, all eligible photos compete, the themed ones included.
  return Math.max(...preferred.map(simpleScore)) >= bestOfRest ? preferred : eligible;
}

function scoreOf(
  { family, labels }: Candidate,
  { postType, serviceLook, brief, usedFamilies }: BackgroundRequest,
  { leading, second, namesBible }: Subjects,
): number {
  const look = [
    serviceLook.temp.includes(labels.temp ?? ''),
    serviceLook.light.includes(labels.light ?? ''),
    serviceLook.mood.includes(labels.mood ?? ''),
  ].filter(Boolean).length;
  // A photo without post labels is neutral. One labelled only for other types loses points.
  const type =
    labels.post.length === 0 ? 0 : labels.post.includes(postType) ? SCORE.ownType : SCORE.otherType;
  const showsBible = labels.subject.includes('bible');

  return (
    type +
    look * SCORE.look +
    countShared(labels.subject, leading) * SCORE.leadingSubject +
    countShared(labels.subject, second) * SCORE.secondSubject +
    (labels.mood && labels.mood === brief?.mood ? SCORE.mood : 0) +
    (showsBible && (namesBible || postType === 'verse') ? SCORE.bible : 0) +
    (usedFamilies.includes(family) ? SCORE.familyRepeat : 0)
  );
}

/**
 * Math.imul keeps the product within 32 bits, and the unsigned shift keeps it from being negative,
 * so two hashes can be subtracted to order them.
 */
function hashOf(text: string): number {
  return Array.from(text).reduce(
    (hash, letter) => Math.imul(hash ^ (letter.codePointAt(0) ?? 0), 0x01000193) >>> 0,
    0x811c9dc5,
  );
}

/** Null when no photo is left. */
export function pickBackground<Background extends Candidate>(
  candidates: readonly Background[],
  request: BackgroundRequest,
): BackgroundChoice<Background> | null {
  const eligible = eligibleOf(candidates, request);
  const subjects = subjectsOf(request);
  // A clash of moods is only avoided while something else is left. If all photos clash, they all
  // stay in.
  const inMood = eligible.filter(({ candidate }) => !clashes(candidate.labels.mood, request.brief?.mood));
  const choices = seasonalChoices(inMood.length > 0 ? inMood : eligible, request, subjects);

  const { tieBreakSeed: seed } = request;
  const ranked = choices.map((choice) => ({
    choice,
    score: scoreOf(choice.candidate, request, subjects),
    tieHash: seed ? hashOf(`${seed}|${choice.candidate.id}`) : 0,
  }));
  // Fresh photos come first whatever their score. Among stale ones the longest rest decides before
  // the score does, then photos never used go ahead, then the seeded hash, and finally the id,
  // which keeps the order stable.
  ranked.sort((a, b) => {
    const [one, other] = [a.choice, b.choice];
    if (one.isFresh !== other.isFresh) return one.isFresh ? -1 : 1;
    return (
      (one.isFresh ? 0 : (other.sinceUseMs ?? 0) - (one.sinceUseMs ?? 0)) ||
      b.score - a.score ||
      Number(one.sinceUseMs !== undefined) - Number(other.sinceUseMs !== undefined) ||
      a.tieHash - b.tieHash ||
      (one.candidate.id < other.candidate.id ? -1 : 1)
    );
  });

  const best = ranked[0]?.choice;
  return best ? { candidate: best.candidate, repeatKey: best.repeatKey, themed: best.themed } : null;
}
