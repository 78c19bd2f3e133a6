import { toLoadableUrl } from '@shared/shell/loadableUrl';
import { mediaUrlOf } from '@/services/playback/mediaPaths';

/** A node's stored picture or video, as an element can load it. */
export function loadableSource(source: string | undefined): string | undefined {
  return source ? toLoadableUrl(mediaUrlOf(source)) : undefined;
}
