/*
 * Works out where the words stand on a post's picture, and answers a changed copy of the edit. A
 * place picked by hand, be it a spot or a free point, turns `spotAuto` off; one chosen from the
 * photo turns it on. Only while it is on does `withSpotKept` choose again.
 */
import type { Point } from '@shared/presets/node';
import { designOfEdit, type PostEdit } from '@/utils/sundayPosts/editor/postEdit';
import { bestWordsSpot } from '@/utils/sundayPosts/picture/bestWordsSpot';
import type { PostType } from '@/utils/sundayPosts/picture/postPicture';
import type { WordsSpot } from '@/utils/sundayPosts/picture/postWords';
import { wordsGeometryOf } from '@/utils/sundayPosts/picture/wordsFit';
import type { WordsGeometry } from '@/utils/sundayPosts/picture/wordsGeometry';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';
import type { SundayPost } from '@/utils/sundayPosts/records/sundayPost';
import { backgroundFor } from '../backgrounds/postBackgrounds';
import { templateInputOf } from '../making/renderPostPicture';

export function geometryOfDesign(type: PostType, design: PostDesign, words: string): WordsGeometry {
  const input = templateInputOf({ type, design, words });
  return wordsGeometryOf({ ...input, logoCorner: input.logo?.corner ?? null }, words);
}

/**
 * Drops the free point and the old side first, or they would outlive the move to a spot. A centred
 * side is left out: middle and center give just `position: 'middle'`.
 */
function atRest(
  { wordsAt: _wordsAt, wordsSide: _wordsSide, ...edit }: PostEdit,
  { position, side }: WordsSpot,
): PostEdit {
  return { ...edit, position, ...(side !== 'center' && { wordsSide: side }) };
}

export function inSpot(edit: PostEdit, spot: WordsSpot): PostEdit {
  return { ...atRest(edit, spot), spotAuto: false };
}

export function atPoint(edit: PostEdit, wordsAt: Point): PostEdit {
  return { ...edit, wordsAt, spotAuto: false };
}

/** Puts the words where the photo leaves them the best room. */
export function inBestSpot(edit: PostEdit, opened: SundayPost): PostEdit {
  const design = designOfEdit(edit, opened);
  // Without a design there is nothing to measure, so the edit comes back as it was, `spotAuto`
  // included.
  if (!design) return edit;

  const geometry = geometryOfDesign(opened.type, design, edit.words);
  const picture = design.backgroundId ? backgroundFor(design.backgroundId, design.size) : undefined;
  // With no background the choice rests on the geometry alone.
  return { ...atRest(edit, bestWordsSpot(geometry, picture ?? {}).spot), spotAuto: true };
}

/** Words whose place the program chose move with whatever it was chosen for. */
export function withSpotKept(edit: PostEdit, opened: SundayPost): PostEdit {
  return edit.spotAuto ? inBestSpot(edit, opened) : edit;
}
