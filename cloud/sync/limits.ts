// What the sync endpoints and their clients agree on. The server enforces the same numbers.

/** The item kinds that have a body, in the order in which two libraries are first merged. */
export const LIBRARY_BODY_KINDS = ['song', 'slide', 'preset'] as const;

export type LibraryBodyKind = (typeof LIBRARY_BODY_KINDS)[number];

/** The most items in one library pull, push or delete. */
export const LIBRARY_BATCH_SIZE = 50;

/** An item or a service of a newer format is left as it is, never read by guesswork. */
export const LIBRARY_SCHEMA_VERSION = 1;
export const TIMELINE_SCHEMA_VERSION = 1;

export const TIMELINE_MAX_BODY_BYTES = 8 * 1024 * 1024;
export const TIMELINE_MAX_CHECKLIST_ENTRIES = 500;

/** Every part of a file but its last has this size. */
export const MEDIA_PART_SIZE_BYTES = 16 * 1024 * 1024;
export const MEDIA_MAX_IMAGE_BYTES = 50 * 1024 * 1024;
export const MEDIA_MAX_VIDEO_BYTES = 2 * 1024 * 1024 * 1024;
/** Of a video's smaller copy for playing. */
export const MEDIA_MAX_PROXY_BYTES = 64 * 1024 * 1024;

/** The person's role may not make this change. */
export const ROLE_FORBIDDEN_CODE = 'ROLE_FORBIDDEN';
/** Support has paused the church's cloud library: writes wait, reads and deletes still work. */
export const CLOUD_LIBRARY_PAUSED_CODE = 'CLOUD_LIBRARY_PAUSED';
