import { LETTERING_LOOK_IDS, LOGO_CORNERS } from '@cloud/sundayPosts';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { z } from 'zod';
import {
  isPostFont,
  normalizeLogoCorner,
  POST_FRAMES,
  POST_POSITIONS,
  POST_SIZE_IDS,
  type PostType,
} from '../picture/postPicture';
import { designLiftFields, liftFromSaved } from '../picture/textLift';

const POST_DESIGN_VERSION = 1;
/** The steps in which the words grow and shrink; 0 is the standard size. */
export const TEXT_SCALE_STEPS = [-2, -1, 0, 1, 2] as const;
export const MAX_POINTS = 3;
export const MAX_POINT_CHARS = 90;
export const MAX_TITLE_BOLD_CHARS = 120;
const POST_DESIGN_MAX_BYTES = 4096;

const charactersIn = (text: string) => [...text].length;
const shortText = (most: number) =>
  z
    .string()
    .trim()
    .refine((text) => text !== '' && charactersIn(text) <= most);
const fraction = z.number().min(0).max(1);

/** A malformed field that is not needed costs only itself. */
const droppable = <Value>(schema: z.ZodType<Value>) => schema.optional().catch(undefined);

const storedDesignSchema = z.object({
  v: z.literal(POST_DESIGN_VERSION),
  size: z.enum(POST_SIZE_IDS),
  look: z.enum(LETTERING_LOOK_IDS),
  /** Null for a plain dark picture. */
  backgroundId: z.string().min(1).nullable(),
  position: z.enum(POST_POSITIONS),
  textScale: z.literal(TEXT_SCALE_STEPS),
  logo: z.boolean(),
  logoCorner: z.enum(LOGO_CORNERS),
  churchNameLine: z.boolean(),
  /** The line under the words. */
  reference: z.string(),
  font: droppable(z.custom<string>(isPostFont)),
  /** The middle of the words, where they were dragged. */
  wordsAt: droppable(z.object({ x: fraction, y: fraction })),
  wordsColour: droppable(z.enum(['white', 'cream', 'gold', 'charcoal'])),
  wordsSide: droppable(z.enum(['left', 'right'])),
  /** The program chose where the words stand. */
  spotAuto: droppable(z.literal(true)),
  lift: z.unknown().optional(),
  liftAmount: z.unknown().optional(),
  /** The part of the words that is a song's title. */
  titleBold: droppable(shortText(MAX_TITLE_BOLD_CHARS).refine((title) => !title.includes('*'))),
  frame: droppable(z.enum(POST_FRAMES)),
  points: droppable(z.array(shortText(MAX_POINT_CHARS)).min(1).max(MAX_POINTS)),
});

export type PostDesign = Omit<z.infer<typeof storedDesignSchema>, 'lift' | 'liftAmount'> & {
  lift?: 'none' | 'custom';
  liftAmount?: number;
};

export function parsePostDesign(value: unknown): PostDesign | null {
  const stored = storedDesignSchema.safeParse(value);
  if (!stored.success) return null;

  const { lift, liftAmount, ...design } = stored.data;
  return fitDesignBytes(
    withoutUndefined<PostDesign>({
      ...design,
      logoCorner: normalizeLogoCorner(design.size, design.logoCorner),
      ...designLiftFields(liftFromSaved({ lift, liftAmount })),
    }),
  );
}

/** Only a song has a title in its words, and only a recap or a takeaway has points under them. */
export function fitDesignToType(design: PostDesign, type: PostType): PostDesign {
  const { titleBold, points, ...rest } = design;
  return {
    ...rest,
    ...(type === 'song' && titleBold && { titleBold }),
    ...((type === 'recap' || type === 'takeaway') && points && { points }),
  };
}

function postDesignBytes(design: PostDesign): number {
  return new TextEncoder().encode(JSON.stringify(design)).length;
}

/** Null for a design that is too large even without its points. */
export function fitDesignBytes(design: PostDesign): PostDesign | null {
  if (postDesignBytes(design) <= POST_DESIGN_MAX_BYTES) return design;
  if (!design.points) return null;

  const { points: _points, ...rest } = design;
  return fitDesignBytes(rest);
}

export function sameDesign(a: PostDesign, b: PostDesign): boolean {
  const comparable = ({ v: _version, ...design }: PostDesign) =>
    JSON.stringify(Object.entries(design).sort(([one], [other]) => (one < other ? -1 : 1)));
  return comparable(a) === comparable(b);
}
