import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { bestWordsSpot } from '@/utils/sundayPosts/picture/bestWordsSpot';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import {
  DEFAULT_POSITION,
  normalizeLogoCorner,
  type PostFrame,
  type PostSizeId,
  type PostType,
} from '@/utils/sundayPosts/picture/postPicture';
import { maxReadableWordsChars } from '@/utils/sundayPosts/picture/postWords';
import { designLiftFields, liftFromSaved } from '@/utils/sundayPosts/picture/textLift';
import { howWordsFit, wordsGeometryOf } from '@/utils/sundayPosts/picture/wordsFit';
import type { WordsGeometry } from '@/utils/sundayPosts/picture/wordsGeometry';
import { fitDesignBytes, fitDesignToType, type PostDesign } from '@/utils/sundayPosts/records/postDesign';
import { type SundayPostsOptions, textScaleForSize } from '@/utils/sundayPosts/records/postOptions';
import type { PostSource } from '@/utils/sundayPosts/writing/postSource';
import type { PostBackground } from '../backgrounds/postBackgrounds';
import { templateInputOf } from './renderPostPicture';

/** Feed posts take up the most room in a phone's feed this way. */
export const FEED_SIZE: PostSizeId = 'tall';
export const STORY_SIZE: PostSizeId = 'story';

/** How a church has its pictures drawn. */
export interface PictureStyle {
  options: SundayPostsOptions;
  hasLogo: boolean;
  churchNameLine: boolean;
}

/** The design that the church's options ask for, on a plain background. */
export function plainDesign(
  { options, hasLogo, churchNameLine }: PictureStyle,
  size: PostSizeId,
  reference: string,
): PostDesign {
  const { lettering, logo, more } = options;
  return {
    v: 1,
    size,
    look: lettering,
    backgroundId: null,
    position: DEFAULT_POSITION,
    textScale: textScaleForSize(more.textSize),
    logo: logo.enabled && hasLogo,
    logoCorner: normalizeLogoCorner(size, logo.corner),
    churchNameLine,
    reference,
    ...designLiftFields(liftFromSaved(more)),
  };
}

/** The design of one post, with its words where the background has room for them. */
export function designFor(
  style: PictureStyle,
  size: PostSizeId,
  source: PostSource,
  { background, frame }: { background: PostBackground | null; frame?: PostFrame },
): PostDesign {
  // A reference that is the church's name need not stand there twice.
  const churchNameLine = style.churchNameLine && !source.referenceIsChurchLine;
  const plain = plainDesign({ ...style, churchNameLine }, size, source.reference);
  const design = fitDesignToType(
    withoutUndefined<PostDesign>({
      ...plain,
      backgroundId: background?.id ?? null,
      titleBold: source.boldTitle,
      points: source.points,
      frame,
    }),
    source.type,
  );
  const placed = background ? { ...design, ...bestSpotFor(design, source, background) } : design;
  return fitDesignBytes(placed) ?? plain;
}

function geometryFor(design: PostDesign, { type, words }: PostSource): WordsGeometry {
  const logoCorner = design.logo ? design.logoCorner : null;
  return wordsGeometryOf({ ...templateInputOf({ type, design, words }), logoCorner }, words);
}

function bestSpotFor(
  design: PostDesign,
  source: PostSource,
  { pictures }: PostBackground,
): Pick<PostDesign, 'position' | 'wordsSide' | 'spotAuto'> {
  const { spot } = bestWordsSpot(geometryFor(design, source), pictures[design.size]);
  return { position: spot.position, ...(spot.side !== 'center' && { wordsSide: spot.side }), spotAuto: true };
}

/** Whether a picture has room for all of the words, at a size that can be read. */
export function canBeRead(
  style: PictureStyle,
  size: PostSizeId,
  source: PostSource,
  frame?: PostFrame,
): boolean {
  const design = designFor(style, size, source, { background: null, frame });
  return howWordsFit(geometryFor(design, source)) !== 'tooMany';
}

/** The most characters that the words of a picture may have, with this line under them. */
export function wordsCapacity(
  style: PictureStyle,
  size: PostSizeId,
): (type: PostType, reference?: string) => number {
  const known = new Map<string, number>();

  return (type, reference = ' ') => {
    const key = `${type} ${reference === ''}`;
    const design = plainDesign(style, size, reference);
    const capacity =
      known.get(key) ??
      maxReadableWordsChars(
        buildPostTemplateAndLift(templateInputOf({ type, design, words: '' })).template.data,
      );
    known.set(key, capacity);
    return capacity;
  };
}
