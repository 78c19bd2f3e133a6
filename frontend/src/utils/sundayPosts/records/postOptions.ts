/*
 * Turns whatever is stored as a church's options into a complete typed record, and merges changes
 * into such a record. Each field is read on its own, so a bad value costs that field and not its
 * neighbours. The options type is inferred from what the parser returns, and the defaults are what
 * it makes of null, so a new field is added in one place. `parseSundayPostsSettings` hands its
 * unchecked `options` over to this parser, which is why bad options do not make it refuse the
 * whole reply.
 */
import { SOCIAL_HASHTAG_RE, SOCIAL_POST_REQUEST_LIMITS, SOCIAL_WRITING_STYLES } from '@cloud/postWriter';
import {
  LETTERING_LOOK_IDS,
  LOGO_CORNERS,
  MAX_REFERENCE_CHARS,
  POST_TEXT_SIZES,
  SERVICES_SCOPES,
} from '@cloud/sundayPosts';
import { isRecord } from '@shared/utils/isRecord';
import { z } from 'zod';
import { DEFAULT_LETTERING_LOOK, POST_TYPES } from '../picture/postPicture';
import { liftFromSaved, optionsLiftFields } from '../picture/textLift';
import { type PostingSchedule, SCHEDULE_DAYS } from '../times/postingTimes';
import { parseServiceTimes } from '../times/serviceTimes';
import type { TEXT_SCALE_STEPS } from './postDesign';

const { ownHashtags: OWN_HASHTAGS_MAX, postsPerWeekMin, postsPerWeekMax } = SOCIAL_POST_REQUEST_LIMITS;

/** The line that ends a quote. */
export type QuoteLine = { kind: 'church' | 'sermon' } | { kind: 'custom'; text: string };

/**
 * Text is trimmed before it is measured, so a custom line of spaces counts as empty. Such a line,
 * or one that is too long, fits neither form, and the whole quote line falls back to the church's.
 */
const quoteLineSchema = z.union([
  z.object({ kind: z.enum(['church', 'sermon']) }),
  z.object({ kind: z.literal('custom'), text: z.string().trim().min(1).max(MAX_REFERENCE_CHARS) }),
]);

/**
 * Days stay unchecked here so that one unknown day does not cost the whole schedule;
 * `parseSchedule` sifts them. The time has no such leeway: "9:30" and "24:00" both fail.
 */
const scheduleSchema = z.object({
  days: z.array(z.unknown()),
  time: z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/),
});

const asRecord = (value: unknown) => (isRecord(value) ? value : {});

/** Reads a church's options. Whatever is missing or malformed takes its default, so the record is always whole. */
export function parseSundayPostsOptions(value: unknown) {
  const options = asRecord(value);
  const logo = asRecord(options.logo);
  const more = asRecord(options.more);
  // A number out of range is replaced, not clamped: 8 posts per week becomes 3. `NoInfer` makes
  // the schema alone decide the type, so a fallback that the schema does not allow fails to
  // compile.
  const orDefault = <Value>(schema: z.ZodType<Value>, stored: unknown, fallback: NoInfer<Value>): Value => {
    const read = schema.safeParse(stored);
    return read.success ? read.data : fallback;
  };

  return {
    writingStyle: orDefault(z.enum(SOCIAL_WRITING_STYLES), options.writingStyle, 'warm'),
    lettering: orDefault(z.enum(LETTERING_LOOK_IDS), options.lettering, DEFAULT_LETTERING_LOOK),
    logo: {
      enabled: orDefault(z.boolean(), logo.enabled, true),
      corner: orDefault(z.enum(LOGO_CORNERS), logo.corner, 'bottom-right'),
    },
    postsPerWeek: orDefault(z.int().min(postsPerWeekMin).max(postsPerWeekMax), options.postsPerWeek, 3),
    /** Approved posts go out by themselves. */
    autoPost: orDefault(z.boolean(), options.autoPost, true),
    /** Absent where the web API sends no reminders. */
    ...(typeof options.emailReminders === 'boolean' && { emailReminders: options.emailReminders }),
    /** The list that the whole church shares; null until it is set. */
    services: parseServiceTimes(options.services),
    servicesScope: orDefault(z.enum(SERVICES_SCOPES), options.servicesScope, 'seat'),
    more: {
      postTypes: parsePostTypes(more.postTypes),
      hashtags: parseHashtags(more.hashtags),
      /** Stories are made too. */
      storySize: orDefault(z.boolean(), more.storySize, true),
      churchNameLine: orDefault(z.boolean(), more.churchNameLine, false),
      quoteLine: orDefault<QuoteLine>(quoteLineSchema, more.quoteLine, { kind: 'church' }),
      ...optionsLiftFields(liftFromSaved(more)),
      textSize: orDefault(z.enum(POST_TEXT_SIZES), more.textSize, 'standard'),
      schedule: parseSchedule(more.schedule),
    },
  };
}

export type SundayPostsOptions = ReturnType<typeof parseSundayPostsOptions>;

/**
 * Runs while the module loads, so the schemas and `asRecord` must stand above it; the parse
 * functions below are hoisted. The object is shared by all who import it and must not be changed
 * in place.
 */
export const DEFAULT_SUNDAY_POSTS_OPTIONS = parseSundayPostsOptions(null);

/** Changed options only; `more` holds only its own changed ones. */
export type OptionsChange = Partial<Omit<SundayPostsOptions, 'more'>> & {
  more?: Partial<SundayPostsOptions['more']>;
};

/**
 * Merges one level deep, and one more for `more`. Other nested values, such as `logo` or
 * `hashtags`, are replaced whole, so a change of the corner has to carry `enabled` too.
 */
export const withOptionsChange = (
  options: SundayPostsOptions,
  { more, ...change }: OptionsChange,
): SundayPostsOptions => ({ ...options, ...change, more: { ...options.more, ...more } });

export function textScaleForSize(size: (typeof POST_TEXT_SIZES)[number]): (typeof TEXT_SCALE_STEPS)[number] {
  return ({ smaller: -1, standard: 0, larger: 1 } as const)[size];
}

/** All kinds, unless the church has chosen some. */
function parsePostTypes(value: unknown) {
  // Filtering the known types, not the stored ones, gives a fixed order and drops duplicates and
  // unknown names. An empty stored list therefore counts as no choice.
  const chosen = POST_TYPES.filter((type) => Array.isArray(value) && value.includes(type));
  return chosen.length > 0 ? chosen : [...POST_TYPES];
}

function parseHashtags(value: unknown): { enabled: boolean; own: string[] } {
  const { enabled, own } = asRecord(value);
  // Keyed by the lower-case tag, so the first spelling wins: "##Grace" and then "grace" leave only
  // "Grace". A Map keeps the order of insertion, so the limit below cuts off the latest tags,
  // after duplicates are gone.
  const tags = new Map<string, string>();
  for (const entry of Array.isArray(own) ? own : []) {
    const tag = typeof entry === 'string' ? entry.trim().replace(/^#+/, '') : '';
    if (SOCIAL_HASHTAG_RE.test(tag) && !tags.has(tag.toLowerCase())) tags.set(tag.toLowerCase(), tag);
  }
  return { enabled: enabled !== false, own: [...tags.values()].slice(0, OWN_HASHTAGS_MAX) };
}

function parseSchedule(value: unknown): PostingSchedule {
  const schedule = scheduleSchema.safeParse(value);
  if (!schedule.success) return null;

  // The days come out in the order of the week's list, whatever order they were stored in. A
  // schedule without one known day is no schedule.
  const days = SCHEDULE_DAYS.filter((day) => schedule.data.days.includes(day));
  return days.length > 0 ? { days, time: schedule.data.time } : null;
}
