import type { SundayPostsApiError } from './SundayPostsApiError';

/** Refusals that the operator can do something about. */
const SAVE_REFUSALS = ['STALE_POST', 'POST_LOCKED', 'CHECK_A_WORD'] as const;

export type SaveRefusal = (typeof SAVE_REFUSALS)[number];

/** A post was not saved, and stands as it did. */
export class SundayPostSaveError extends Error {
  override readonly name = 'SundayPostSaveError';

  constructor(
    readonly code: SaveRefusal,
    /** The latest revision of the post, where it is known. */
    readonly currentRev: number | null,
  ) {
    super(`The post was not saved (${code})`);
  }
}

/** The refusal that a failed request stands for, or else the failure itself. */
export function saveErrorOf(error: SundayPostsApiError): SundayPostSaveError | SundayPostsApiError {
  const code = SAVE_REFUSALS.find((refusal) => refusal === error.code);
  return code ? new SundayPostSaveError(code, error.currentRev) : error;
}
