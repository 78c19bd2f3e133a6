import { z } from 'zod';
import {
  SOCIAL_HASHTAG_RE,
  SOCIAL_POST_REQUEST_LIMITS,
  SOCIAL_POST_TYPES,
  SOCIAL_WRITING_STYLES,
} from './postWriter';

// A church's posts, as the web API keeps and publishes them. Every path is below `/api/teams/{teamId}`.

/** The terms that are shown now. Who agreed to older ones is asked again. */
export const POSTS_TERMS_VERSION = '2026-01';
export const PAST_SERVICES_TERMS_VERSION = '2026-01';

/** In the order of a post's life. A post that was held back keeps its status and carries `held`. */
export const SUNDAY_POST_STATUSES = [
  'draft',
  'needs_check',
  'scheduled',
  'publishing',
  'posted',
  'failed',
  'skipped',
] as const;

/** Why a post did not go out. */
export const POST_FAIL_REASONS = [
  'switched_off',
  'needs_reconnect',
  'instagram_shape',
  'instagram_daily_limit',
  'not_sure_posted',
  'no_accounts',
  'gave_up',
  'meta_refused',
  'no_picture',
  'paused',
  'other',
] as const;

export const SOCIAL_PLATFORMS = ['facebook', 'instagram'] as const;
export const POST_PICTURE_ASPECTS = ['1:1', '4:5', '9:16'] as const;
export const LETTERING_LOOK_IDS = ['classic', 'modern', 'friendly', 'bold'] as const;
export const LOGO_CORNERS = ['top-left', 'top-right', 'bottom-left', 'bottom-right'] as const;
export const POST_TEXT_SIZES = ['smaller', 'standard', 'larger'] as const;
export const SERVICE_PARTS = ['morning', 'evening'] as const;
export const SERVICES_SCOPES = ['seat', 'church'] as const;
export const SERVICE_TIMES_MAX = 4;
/** Of the line that ends a quote. */
export const MAX_REFERENCE_CHARS = 60;
export const SUNDAY_POST_CAPTION_MAX = 2200;
/** In characters as people count them. */
export const SUNDAY_POST_ALT_TEXT_MAX = 1000;
export const SUNDAY_POSTS_LIST_MAX = 200;

export type PostFailReason = (typeof POST_FAIL_REASONS)[number];
export type SocialPlatform = (typeof SOCIAL_PLATFORMS)[number];

const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'] as const;

const id = z.string().min(1).max(128);
const instant = z.iso.datetime();
const rev = z.int().min(1);

const flags = z.object({ checkAWord: z.boolean(), checkVerse: z.boolean(), guestSpeaker: z.boolean() });

const content = {
  caption: z.string().max(SUNDAY_POST_CAPTION_MAX),
  pictureText: z.string(),
  altText: z.string().refine((text) => [...text].length <= SUNDAY_POST_ALT_TEXT_MAX),
  sourceNote: z.string().nullable(),
  dueAt: instant,
  /** Whatever draws the picture again. The web API only keeps it. */
  design: z.looseObject({ v: z.number() }).nullable(),
};

/** `GET /sunday-posts?...`: the posts in the order of their due times, `from` included and `before` not. */
export const postsFilterSchema = z.object({
  dueFrom: instant.optional(),
  dueBefore: instant.optional(),
  serviceId: id.optional(),
  order: z.enum(['asc', 'desc']).default('asc'),
  limit: z.coerce.number().int().min(1).max(SUNDAY_POSTS_LIST_MAX).default(SUNDAY_POSTS_LIST_MAX),
});
export type PostsFilter = Omit<z.input<typeof postsFilterSchema>, 'limit'> & { limit?: number };

/** `POST /sunday-posts`. Where the id is taken, the answer is the post that has it, with `created` false. */
export const newPostSchema = z.object({
  id,
  type: z.enum(SOCIAL_POST_TYPES),
  serviceId: id,
  flags,
  ...content,
});
export type NewSundayPost = z.infer<typeof newPostSchema>;

/** `PUT /sunday-posts/{postId}`: changes these fields alone. "STALE_POST" unless it is based on the latest revision. */
export const postChangeSchema = z
  .object({
    status: z.enum(['draft', 'scheduled', 'skipped']),
    /** Sends it now, whatever its time. */
    postNow: z.literal(true),
    /** `weekSkipped` with a "skipped": the whole week is, which can be taken back as a whole. */
    flags: flags.extend({ weekSkipped: z.literal(true) }).partial(),
    ...content,
  })
  .partial()
  .extend({ baseRev: rev });
export type SundayPostChange = Omit<z.infer<typeof postChangeSchema>, 'baseRev'>;

/**
 * `PUT /sunday-posts/{postId}/picture` takes a form with the JPEG as `picture`. With a `baseRev` the upload is refused like
 * any other change that is based on an older revision.
 */
export const pictureFormSchema = z.object({
  width: z.coerce.number().int(),
  height: z.coerce.number().int(),
  baseRev: z.coerce.number().pipe(rev).optional(),
});

/** `DELETE /sunday-posts/{postId}?createdAt=`: the post that was made then, and no later one with its id. */
export const postRemovalSchema = z.object({ createdAt: instant });

/** `PUT /sunday-posts/settings` */
export const postsSettingsChangeSchema = z.object({
  enabled: z.boolean().optional(),
  speakerConfirmed: z.literal(true).optional(),
  termsAgreed: z.literal(true).optional(),
  timeZone: z.string().optional(),
  /** Posts may be made of services from before they were switched on. */
  pastServicesAllowed: z.boolean().optional(),
  pastSpeakerConfirmed: z.literal(true).optional(),
  /** The version of the terms that was shown. */
  promptVersion: z.string().min(1),
  appVersion: z.string(),
  platform: z.literal('desktop'),
});
export type PostsSettingsChange = z.infer<typeof postsSettingsChangeSchema>;

const hashtag = z.string().regex(SOCIAL_HASHTAG_RE);

/** `PUT /sunday-posts/options`: changes these options alone. "INVALID_OPTIONS" names the first bad one as `field`. */
export const postsOptionsChangeSchema = z
  .strictObject({
    writingStyle: z.enum(SOCIAL_WRITING_STYLES),
    lettering: z.enum(LETTERING_LOOK_IDS),
    logo: z.strictObject({ enabled: z.boolean(), corner: z.enum(LOGO_CORNERS) }),
    postsPerWeek: z
      .int()
      .min(SOCIAL_POST_REQUEST_LIMITS.postsPerWeekMin)
      .max(SOCIAL_POST_REQUEST_LIMITS.postsPerWeekMax),
    autoPost: z.boolean(),
    emailReminders: z.boolean(),
    services: z
      .array(z.strictObject({ day: z.enum(WEEKDAYS), part: z.enum(SERVICE_PARTS) }))
      .max(SERVICE_TIMES_MAX)
      .nullable(),
    servicesScope: z.enum(SERVICES_SCOPES),
    more: z
      .strictObject({
        postTypes: z.array(z.enum(SOCIAL_POST_TYPES)).min(1),
        hashtags: z.strictObject({
          enabled: z.boolean(),
          own: z.array(hashtag).max(SOCIAL_POST_REQUEST_LIMITS.ownHashtags),
        }),
        storySize: z.boolean(),
        churchNameLine: z.boolean(),
        quoteLine: z.union([
          z.strictObject({ kind: z.enum(['church', 'sermon']) }),
          z.strictObject({ kind: z.literal('custom'), text: z.string().min(1).max(MAX_REFERENCE_CHARS) }),
        ]),
        lift: z.enum(['auto', 'none', 'custom']),
        liftAmount: z.int().min(0).max(100),
        textSize: z.enum(POST_TEXT_SIZES),
        schedule: z
          .strictObject({
            days: z.array(z.enum(WEEKDAYS)).min(1),
            time: z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/),
          })
          .nullable(),
      })
      .partial(),
  })
  .partial();

/** `PUT /sunday-posts/paused` */
export const postsPausedSchema = z.object({ paused: z.boolean() });

/** `GET /social-accounts`. They are connected on the web site. */
export const socialAccountsSchema = z.object({
  accounts: z.array(
    z.object({
      accountId: id,
      platform: z.enum(SOCIAL_PLATFORMS),
      name: z.string(),
      status: z.enum(['connected', 'needs_reconnect']),
    }),
  ),
  /** When the church's connection was taken away on the platform's side. */
  removed: z.object({ at: z.string() }).nullable().default(null),
});
export type SocialAccounts = z.infer<typeof socialAccountsSchema>;
export type SocialAccount = SocialAccounts['accounts'][number];
