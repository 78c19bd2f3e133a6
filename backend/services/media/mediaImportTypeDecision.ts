/*
 * Sorts a file into photo or video by its extension, and refuses other files with an error that
 * can be shown to the operator.
 */
import {
  KNOWN_UNPLAYABLE_VIDEO_EXTENSIONS,
  PHOTO_EXTENSIONS,
  VIDEO_EXTENSIONS,
} from '@shared/media/extensions';
import { UNPLAYABLE_VIDEO_MESSAGE, UNSUPPORTED_MEDIA_TYPE_MESSAGE } from '@shared/media/importMessages';
import type { MediaType } from '@shared/media/mediaItem';

class UnsupportedMediaTypeError extends Error {
  override readonly name = 'UnsupportedMediaTypeError';
}

/** Takes a bare, lower-case extension. Fails with a message for the operator. */
export function mediaTypeForExt(ext: string): MediaType {
  // The comparison is exact, and an extension found in both lists would count as a photo.
  if (PHOTO_EXTENSIONS.includes(ext)) return 'photo';
  if (VIDEO_EXTENSIONS.includes(ext)) return 'video';

  // Both kinds are refused alike; the list only picks the message.
  throw new UnsupportedMediaTypeError(
    KNOWN_UNPLAYABLE_VIDEO_EXTENSIONS.includes(ext)
      ? UNPLAYABLE_VIDEO_MESSAGE
      : UNSUPPORTED_MEDIA_TYPE_MESSAGE,
  );
}
