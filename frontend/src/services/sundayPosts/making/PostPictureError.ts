/** The capture's own codes, and what the composer or anything else can fail with. */
export type PostPictureProblem =
  'capture-failed' | 'text-missing' | 'viewport-too-small' | 'capture-size-mismatch';

const SENTENCES: Record<PostPictureProblem, string> = {
  'capture-failed': "A post picture couldn't be drawn. Check your internet connection and try again.",
  'text-missing': 'A post picture has a line without words. Fill it in, then try again.',
  'viewport-too-small': "This computer couldn't draw a post picture in its full size.",
  'capture-size-mismatch': 'A post picture came out in the wrong size. Try again.',
};

export class PostPictureError extends Error {
  override readonly name = 'PostPictureError';
  readonly code: PostPictureProblem;

  /** An unknown code is a failed capture. */
  constructor(code: string | undefined) {
    const known = Object.keys(SENTENCES).find((problem): problem is PostPictureProblem => problem === code);
    super(`The post picture was not drawn (${known ?? 'capture-failed'})`);
    this.code = known ?? 'capture-failed';
  }
}

export const postPictureErrorText = (code: PostPictureProblem): string => SENTENCES[code];

/** A busy computer can fail to draw a picture, and draw it a moment later. */
export const PICTURE_ATTEMPTS = 3;

/** The window that draws will not grow by trying again. */
export function isWorthAnotherTry(failure: unknown): boolean {
  return !(failure instanceof PostPictureError && failure.code === 'viewport-too-small');
}
