import { sameValue } from '@shared/song/merge/threeWay';
import type { SlideV3 } from '@shared/timeline/slide';

interface EditedSlide {
  /** Nothing when the service stays as it is. */
  placed?: SlideV3;
  /** Whether the service keeps something that the edit would have changed. */
  keepsOwn: boolean;
}

/** As `editPlacedGroup`, for a slide that stands on its own. It stays when the library has lost it. */
export function editPlacedSlide(
  slide: SlideV3,
  before: SlideV3 | undefined,
  after: SlideV3 | undefined,
  textOf: (slide: SlideV3) => string,
): EditedSlide {
  if (sameValue(before?.payload, after?.payload)) return { keepsOwn: false };

  const text = textOf(slide);
  if (!before || !after || text !== textOf(before)) return { keepsOwn: !after || text !== textOf(after) };

  const { id, presetId, parentId, slideIndex, metadata } = slide;
  const { sourceDeckId } = metadata ?? {};
  const own = { id, presetId, parentId, slideIndex, metadata: { ...after.metadata, sourceDeckId } };
  return { placed: { ...after, ...own }, keepsOwn: false };
}
