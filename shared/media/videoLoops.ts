import type { PresetNode } from '../presets/node';
import type { SlideV3 } from '../timeline/slide';
import type { MediaItem } from './mediaItem';

/** A video in a design loops unless the design says otherwise. */
export function designVideoLoops({ autoLoop }: Pick<PresetNode, 'autoLoop'>): boolean {
  return autoLoop !== false;
}

/** A video slide loops as the operator said. Otherwise one with sound plays once, and a silent one loops. */
export function slideVideoLoops(
  { loopVideo }: Pick<SlideV3, 'loopVideo'>,
  item: Pick<MediaItem, 'audioCodec'> | undefined,
): boolean {
  return loopVideo ?? !item?.audioCodec;
}
