// What one request about a past service may ask for. The page builds its requests to fit, and the main process
// refuses any other.

export const MAX_SPEECH_WINDOW_MS = 8 * 3_600_000;
/** The hashed words of one service. */
export const MAX_EXTRA_LYRIC_RUN_KEYS = 20_000;
export const MAX_SCREEN_SPANS = 4000;
export const SPOKEN_SPAN_KINDS = ['song', 'verse'] as const;
