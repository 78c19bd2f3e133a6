/**
 * Holds the texts for media that can't be brought in, each with a next step for the reader.
 */
export const UNSUPPORTED_MEDIA_TYPE_MESSAGE =
  "This file type isn't supported. Save it as a JPEG, PNG, or MP4 and try again.";

export const UNPLAYABLE_VIDEO_MESSAGE = "This video can't be played. Export it as an MP4 and try again.";

export const WINDOWS_PHOTO_TYPE_UNSUPPORTED_MESSAGE =
  "This photo type isn't supported on Windows. Save it as a JPEG or PNG and try again.";

export const PICTURE_DECODE_FAILED_MESSAGE =
  "This picture couldn't be opened. Save it as a JPEG or PNG and try again.";

export const SOURCE_GONE_MESSAGE =
  'This file has gone. Plug the stick or disk that it is on back in and try again.';

/**
 * Covers a file that may still be in its place, unlike `SOURCE_GONE_MESSAGE`, so it suggests ways
 * to free or fetch it.
 */
export const SOURCE_UNREADABLE_MESSAGE =
  "This file can't be read right now. If another program has it open, close it there. If it is in OneDrive or iCloud, connect to the internet. Then try again.";
