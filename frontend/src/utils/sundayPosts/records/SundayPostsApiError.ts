interface ApiErrorFields {
  /** 0 when no answer came. */
  status: number;
  code: string | null;
  /** What the web API refused, such as an option's path. */
  field?: string | null;
  /** The revision of the post that was to be changed. */
  currentRev?: number | null;
}

/** Everything that can go wrong between the page and the church's posts. */
export class SundayPostsApiError extends Error {
  override readonly name = 'SundayPostsApiError';
  readonly status: number;
  readonly code: string | null;
  readonly field: string | null;
  readonly currentRev: number | null;

  constructor({ status, code, field = null, currentRev = null }: ApiErrorFields) {
    super(`The posts service refused or failed (${status}, ${code ?? 'no code'})`);
    this.status = status;
    this.code = code;
    this.field = field;
    this.currentRev = currentRev;
  }
}

/** The post that was to be changed has been removed, as another computer does that makes a week's posts again. */
export const isPostGone = (failure: unknown) =>
  failure instanceof SundayPostsApiError && failure.status === 404;

/** A reply of another shape. Nothing of it is kept. */
export const malformedReply = () => new SundayPostsApiError({ status: 200, code: 'MALFORMED_REPLY' });
