/**
 * Sorts what can go wrong with a picture or video into codes, from which the rest follows: whether
 * waiting may help, whether choosing the file again may help, and the words the operator reads. A
 * report carries the code with its path and suggested actions, and `ResourceError` adds the state
 * of the automatic retry. The wording table is keyed by the code type, so a new code doesn't
 * compile until it has a title and a message. The two lists of codes give no such warning, and a
 * code in neither is simply answered with false.
 */
export type ResourceErrorCode =
  | 'NOT_FOUND'
  | 'PERMISSION_DENIED'
  | 'CORRUPTED'
  | 'UNSUPPORTED'
  | 'MEDIA_CODEC_UNSUPPORTED'
  | 'NETWORK_TIMEOUT'
  | 'NETWORK_OFFLINE'
  | 'FILE_LOCKED'
  | 'SPEAKER_LOST'
  | 'UNKNOWN';

export type ResourceKind = 'image' | 'video';

export interface SuggestedAction {
  type: 'retry' | 'relink';
  label: string;
  /**
   * May return a promise, for an action that goes on after the click, such as a search for a file.
   */
  handler(): void | Promise<void>;
}

export interface ResourceErrorReport {
  code: ResourceErrorCode;
  /** For the log, not for the operator. */
  message: string;
  resourcePath: string;
  recoverable: boolean;
  /** The most useful one first. */
  suggestedActions?: SuggestedAction[];
}

export interface ResourceError extends ResourceErrorReport {
  /** The number of the automatic retry that is pending, or 0 when none is. */
  retryCount: number;
}

/**
 * These depend on circumstances that can change while the file stays as it is. No code is in both
 * lists, and `PERMISSION_DENIED` and `UNKNOWN` are in neither.
 */
const RETRYABLE_CODES: readonly ResourceErrorCode[] = [
  'NETWORK_TIMEOUT',
  'NETWORK_OFFLINE',
  'FILE_LOCKED',
  'SPEAKER_LOST',
];
const RELINKABLE_CODES: readonly ResourceErrorCode[] = [
  'NOT_FOUND',
  'CORRUPTED',
  'UNSUPPORTED',
  'MEDIA_CODEC_UNSUPPORTED',
];

/** What follows the kind in the title, and what follows the file's name in the message. */
const WORDING: Record<ResourceErrorCode, [title: string, message: string]> = {
  NOT_FOUND: ['not found', "isn't on this computer."],
  PERMISSION_DENIED: ["can't be opened", "can't be read with this account's permissions."],
  CORRUPTED: ['is damaged', "couldn't be read. The file may be damaged."],
  UNSUPPORTED: ['format not supported', "is in a format that can't be shown here."],
  MEDIA_CODEC_UNSUPPORTED: ['format not supported', "is in a format that can't be shown here."],
  NETWORK_TIMEOUT: ['took too long to load', "didn't load in time."],
  NETWORK_OFFLINE: ['unavailable offline', 'needs an internet connection.'],
  FILE_LOCKED: ['is in use', 'is being used by another program.'],
  SPEAKER_LOST: ['has no speaker', "can't be played, because this computer has no working speaker."],
  UNKNOWN: ["couldn't be shown", "couldn't be loaded."],
};

export const mayPassByItself = (code: ResourceErrorCode) => RETRYABLE_CODES.includes(code);
export const canRelinkHelp = (code: ResourceErrorCode) => RELINKABLE_CODES.includes(code);

/**
 * `FILE_LOCKED` for a video gives "Video is in use".
 */
export function errorTitleOf(code: ResourceErrorCode, kind: ResourceKind): string {
  return `${kind === 'video' ? 'Video' : 'Image'} ${WORDING[code][0]}`;
}

/**
 * `NOT_FOUND` for a.mp4 gives "a.mp4" in quotes, followed by "isn't on this computer."
 */
export function errorMessageOf(code: ResourceErrorCode, fileName: string): string {
  return `"${fileName}" ${WORDING[code][1]}`;
}
