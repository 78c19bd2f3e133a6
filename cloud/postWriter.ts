import { z } from 'zod';

// The three writing helpers of the smart-features service that make social posts. The writer chooses among numbered
// sources and refers to them by id. Songs travel as titles and verses as references; no lyric and no verse ever does.
// The service refuses a request over any limit, and whatever comes back is checked before it reaches a picture.

export const SOCIAL_POST_TYPES = ['quote', 'verse', 'song', 'takeaway', 'recap', 'question'] as const;
export const SOCIAL_WRITING_STYLES = ['warm', 'lighthearted', 'reverent', 'short'] as const;
export const SOCIAL_POST_SCHEMA_VERSION = 1;
/** The source of the recap, whose words are the sermon's title. */
export const SOCIAL_SERMON_TITLE_SOURCE_ID = 'title';
/** The source of the question, which the writer makes up. */
export const SOCIAL_QUESTION_SOURCE_ID = 'week';

/** Why a quote may be a main point of the sermon. */
const SOCIAL_QUOTE_EMPHASES = ['repeated', 'flagged'] as const;

export const SOCIAL_PICTURE_MOODS = ['calm', 'reflective', 'uplifting', 'powerful', 'somber'] as const;
// biome-ignore format: a list of words
export const SOCIAL_PICTURE_SUBJECTS = [
  'sky', 'sunrise', 'sunset', 'mountain', 'ocean', 'water', 'field', 'forest', 'flowers', 'snow', 'desert', 'stars',
  'light', 'path', 'bible', 'lamb', 'cross', 'tomb', 'thorns', 'fire', 'storm', 'palm', 'birds',
] as const;
export const SOCIAL_PICTURE_OCCASIONS = ['christmas', 'easter'] as const;
export const SOCIAL_PICTURE_MAX_SUBJECTS = 2;

/** What the writer may say when it takes a quote for a verse. */
// biome-ignore format: a list of codes
export const SOCIAL_SCRIPTURE_TRANSLATIONS = [
  'NIV', 'ESV', 'KJV', 'NKJV', 'NLT', 'NASB', 'CSB', 'NRSV', 'AMP', 'MSG', 'BSB', 'WEB', 'unknown',
] as const;

/** The frames of a story, in their order. */
export const WRAPPED_FRAME_KINDS = ['message', 'verse', 'point', 'quote', 'close'] as const;

const SOCIAL_REWRITE_MODES = ['caption', 'words-and-caption'] as const;
/** The posts whose picture words come from the writer. */
export const SOCIAL_REWRITE_WORDS_TYPES = ['song', 'question'] as const;
export const SOCIAL_REWRITE_MAX_OPTIONS = 3;

export const SOCIAL_POST_REQUEST_LIMITS = {
  quoteCandidates: 80,
  verses: 40,
  referenceChars: 60,
  songs: 25,
  songTitleChars: 100,
  songTitleWords: 16,
  artistChars: 100,
  slidePoints: 60,
  slidePointChars: 300,
  nameChars: 80,
  ownHashtags: 10,
  postsPerWeekMin: 1,
  postsPerWeekMax: 7,
} as const;

export const SOCIAL_SONG_LINE_REQUEST_LIMITS = { recentSongLines: 6, recentSongLineChars: 120 } as const;

/** The service drops a quote outside these. */
export const SOCIAL_QUOTE_LIMITS = { minWords: 6, maxWords: 25, maxChars: 160 } as const;

/** Also what a church may store, so that a stored tag is never refused. */
export const SOCIAL_HASHTAG_RE = /^#?[\p{L}\p{Nd}_]{1,30}$/u;

export const SOCIAL_WRAPPED_LIMITS = {
  sentences: 900,
  sentenceChars: 400,
  verses: 40,
  referenceChars: 60,
  versionChars: 20,
  nameChars: 80,
  maxFramesMin: 1,
  maxFramesMax: 6,
} as const;

export const SOCIAL_REWRITE_LIMITS = {
  pictureTextChars: 400,
  captionChars: 2200,
  referenceChars: 120,
  songTitleChars: 120,
  artistChars: 120,
  churchNameChars: 120,
  avoidItems: 12,
  avoidChars: 400,
} as const;

const week = SOCIAL_POST_REQUEST_LIMITS;
const wrapped = SOCIAL_WRAPPED_LIMITS;
const rewrite = SOCIAL_REWRITE_LIMITS;

const upTo = (characters: number) => z.string().min(1).max(characters);
const numbered = (letter: string) => z.string().regex(new RegExp(`^${letter}[1-9]\\d*$`));

/** `POST /design-social-posts` */
export const weekRequestSchema = z.object({
  schemaVersion: z.literal(SOCIAL_POST_SCHEMA_VERSION),
  writingStyle: z.enum(SOCIAL_WRITING_STYLES),
  postsPerWeek: z.int().min(week.postsPerWeekMin).max(week.postsPerWeekMax),
  guestSpeaker: z.boolean(),
  churchName: upTo(week.nameChars).optional(),
  sermonTitle: upTo(week.slidePointChars).optional(),
  quoteCandidates: z
    .array(
      z.object({
        id: numbered('q'),
        text: upTo(SOCIAL_QUOTE_LIMITS.maxChars),
        /** Some of it was not heard well. */
        lowConfidence: z.literal(true).optional(),
        emphasis: z.enum(SOCIAL_QUOTE_EMPHASES).optional(),
      }),
    )
    .max(week.quoteCandidates),
  verses: z
    .array(
      z.object({
        id: numbered('v'),
        reference: upTo(week.referenceChars),
        /** The point of the sermon that the verse belongs to. */
        pointId: numbered('p').optional(),
      }),
    )
    .max(week.verses),
  songs: z.array(z.object({ id: numbered('s'), title: upTo(week.songTitleChars) })).max(week.songs),
  slidePoints: z
    .array(z.object({ id: numbered('p'), text: upTo(week.slidePointChars) }))
    .max(week.slidePoints),
  postTypes: z.array(z.enum(SOCIAL_POST_TYPES)),
  hashtags: z.union([
    z.object({
      enabled: z.literal(true),
      own: z.array(z.string().regex(SOCIAL_HASHTAG_RE)).max(week.ownHashtags),
    }),
    z.object({ enabled: z.literal(false) }),
  ]),
  /** The lines of earlier song pictures, newest first, so that the new ones differ. */
  recentSongLines: z
    .array(upTo(SOCIAL_SONG_LINE_REQUEST_LIMITS.recentSongLineChars).regex(/^[^\r\n]*$/))
    .max(SOCIAL_SONG_LINE_REQUEST_LIMITS.recentSongLines)
    .optional(),
});

/** `POST /social-posts/wrapped` */
export const wrappedRequestSchema = z.object({
  sentences: z
    .array(z.object({ id: numbered('s'), text: upTo(wrapped.sentenceChars) }))
    .min(1)
    .max(wrapped.sentences),
  verses: z
    .array(
      z.object({
        ref: upTo(wrapped.referenceChars),
        version: upTo(wrapped.versionChars),
        /** What was being said when the verse was shown. */
        nearSentence: numbered('s').optional(),
      }),
    )
    .max(wrapped.verses),
  writingStyle: z.enum(SOCIAL_WRITING_STYLES),
  churchName: upTo(wrapped.nameChars).optional(),
  guestSpeaker: z.boolean(),
  want: z.object({ stories: z.boolean(), recap: z.boolean() }),
  maxFrames: z.int().min(wrapped.maxFramesMin).max(wrapped.maxFramesMax).optional(),
});

/** `POST /social-posts/rewrite` */
export const rewriteRequestSchema = z.object({
  postType: z.enum(SOCIAL_POST_TYPES),
  mode: z.enum(SOCIAL_REWRITE_MODES),
  writingStyle: z.enum(SOCIAL_WRITING_STYLES),
  /** Of a verse, its reference alone. */
  pictureText: z.string().max(rewrite.pictureTextChars),
  caption: z.string().max(rewrite.captionChars),
  reference: upTo(rewrite.referenceChars).optional(),
  song: z
    .object({ title: upTo(rewrite.songTitleChars), artist: upTo(rewrite.artistChars).optional() })
    .optional(),
  churchName: upTo(rewrite.churchNameChars).optional(),
  /** What was offered before. */
  avoid: z.array(upTo(rewrite.avoidChars)).max(rewrite.avoidItems).optional(),
});

/** Counts of what the service dropped, by its own rules. */
const dropped = z.object({ byRule: z.record(z.string(), z.number()) });
/** What the call has cost, kept as it came. Its presence shows that the writer was reached. */
const usage = z.unknown().optional();

const refusal = z.object({ success: z.literal(false), code: z.string().optional(), usage });

// The posts and frames are left unread here: each is checked by itself, and a bad one costs only itself.
export const weekReplySchema = z.union([
  z.object({
    success: z.literal(true),
    usage,
    posts: z.array(z.unknown()),
    alternates: z.array(z.unknown()),
    dropped,
  }),
  refusal,
]);

export const wrappedReplySchema = z.union([
  z.object({
    success: z.literal(true),
    usage,
    status: z.string().optional(),
    dropped: dropped.optional(),
    frames: z.array(z.unknown()).optional(),
    recap: z.unknown().optional(),
  }),
  refusal,
]);

export const rewriteReplySchema = z.union([
  z.object({
    success: z.literal(true),
    usage,
    options: z
      .array(z.object({ caption: z.string(), pictureText: z.string().optional() }))
      .max(SOCIAL_REWRITE_MAX_OPTIONS),
  }),
  refusal,
]);

export type SocialPostType = (typeof SOCIAL_POST_TYPES)[number];
export type SocialWritingStyle = (typeof SOCIAL_WRITING_STYLES)[number];
export type WrappedFrameKind = (typeof WRAPPED_FRAME_KINDS)[number];
export type WeekRequest = z.infer<typeof weekRequestSchema>;
export type WeekReply = z.infer<typeof weekReplySchema>;
export type WrappedRequest = z.infer<typeof wrappedRequestSchema>;
export type WrappedReply = z.infer<typeof wrappedReplySchema>;
export type RewriteRequest = z.infer<typeof rewriteRequestSchema>;
export type RewriteReply = z.infer<typeof rewriteReplySchema>;
