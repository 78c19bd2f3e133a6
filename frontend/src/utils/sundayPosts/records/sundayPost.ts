import {
  POST_FAIL_REASONS,
  POST_PICTURE_ASPECTS,
  SOCIAL_PLATFORMS,
  SUNDAY_POST_STATUSES,
} from '@cloud/sundayPosts';
import { z } from 'zod';
import { POST_SIZES, POST_TYPES, type PostSizeId } from '../picture/postPicture';
import { fitDesignToType, type PostDesign, parsePostDesign } from './postDesign';
import { malformedReply } from './SundayPostsApiError';

const SIZE_OF_ASPECT = { '1:1': 'square', '4:5': 'tall', '9:16': 'story' } as const;

type PostPictureAspect = keyof typeof SIZE_OF_ASPECT;

const text = z.string();
const optionalText = text.nullable().default(null);

const postSchema = z.object({
  id: text,
  type: z.enum(POST_TYPES),
  status: z.enum(SUNDAY_POST_STATUSES),
  /** When it is due to go out. */
  dueAt: text,
  flags: z.object({
    /** Some of its words were not heard well. */
    checkAWord: z.boolean(),
    /** Its words may be a verse. */
    checkVerse: z.boolean().default(false),
    guestSpeaker: z.boolean(),
    /** The whole week was skipped. */
    weekSkipped: z.literal(true).optional().catch(undefined),
  }),
  caption: text,
  pictureText: text,
  altText: text,
  pictureUrl: optionalText,
  pictureThumbUrl: optionalText,
  pictureAspect: z.enum(POST_PICTURE_ASPECTS).nullable().catch(null),
  sourceNote: optionalText,
  serviceId: optionalText,
  /** Rises with every change. A change names the one that it was based on. */
  rev: z.number(),
  design: z.unknown().optional(),
  /** How it fared on each account. */
  publish: z
    .object({
      targets: z.array(
        z.object({
          accountId: text,
          platform: z.enum(SOCIAL_PLATFORMS),
          status: text,
          permalink: optionalText,
        }),
      ),
      /** Of a post that failed. */
      reason: z.enum(POST_FAIL_REASONS).nullable().catch('other'),
    })
    .nullable()
    .catch(null),
  /** It did not go out when it was due, and waits for a new time. */
  held: z.object({ reason: optionalText }).nullable().catch(null),
  createdAt: text,
  updatedAt: text,
});

export type SundayPost = Omit<z.infer<typeof postSchema>, 'design'> & { design: PostDesign | null };

/** Throws at a reply that is no post. */
export function parseSundayPost(reply: unknown): SundayPost {
  const read = postSchema.safeParse(reply);
  if (!read.success) throw malformedReply();

  const design = parsePostDesign(read.data.design);
  return { ...read.data, design: design && fitDesignToType(design, read.data.type) };
}

function postSizeFromAspect(aspect: PostPictureAspect): PostSizeId {
  return SIZE_OF_ASPECT[aspect];
}

/** The size of the picture that the post has now, or else will have. */
export function postPictureSize({ pictureAspect }: Pick<SundayPost, 'pictureAspect'>, design: PostDesign) {
  return POST_SIZES[pictureAspect ? postSizeFromAspect(pictureAspect) : design.size];
}
