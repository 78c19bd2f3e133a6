import type { CanvasSize } from '@shared/presets/canvas';
import type { MediaFit } from '@shared/presets/node';
import { decodePicture } from './decodePicture';

interface Decoding {
  src: string;
  shown: CanvasSize;
  fit: MediaFit;
  bitmap: Promise<ImageBitmap>;
}

/** The picture on air, the one before and the next, for the room and for the stream. */
const CAPACITY = 6;

/** Sizes are measured from scaled boxes, so two screens of one size can differ by a fraction. */
const TOLERANCE_PX = 1;

function isLargeEnough(decoding: Decoding, shown: CanvasSize, fit: MediaFit): boolean {
  return (
    decoding.shown.width + TOLERANCE_PX >= shown.width &&
    decoding.shown.height + TOLERANCE_PX >= shown.height &&
    (decoding.fit !== 'contain' || fit === 'contain')
  );
}

/** Every output and preview shows the same photo at the same moment, and one decoding serves them all. */
export class DecodedPictures {
  readonly #decode: typeof decodePicture;
  /** The most recently asked for comes last. */
  readonly #decodings = new Set<Decoding>();

  constructor(decode: typeof decodePicture) {
    this.#decode = decode;
  }

  /** The bitmap is lent: draw it as soon as it arrives, and neither keep nor close it. */
  get(src: string, shown: CanvasSize, fit: MediaFit): Promise<ImageBitmap> {
    const known = [...this.#decodings].find((each) => each.src === src && isLargeEnough(each, shown, fit));
    const decoding = known ?? { src, shown, fit, bitmap: this.#decode(src, shown, fit) };

    this.#decodings.delete(decoding);
    this.#decodings.add(decoding);
    // A file that was missing may be back the next time.
    decoding.bitmap.catch(() => this.#decodings.delete(decoding));

    for (const oldest of [...this.#decodings].slice(0, -CAPACITY)) this.#drop(oldest);
    return decoding.bitmap;
  }

  #drop(decoding: Decoding): void {
    this.#decodings.delete(decoding);
    // This runs after those who already wait for the bitmap have drawn it.
    decoding.bitmap.then(
      (bitmap) => bitmap.close(),
      () => {},
    );
  }
}

export const decodedPictures = new DecodedPictures(decodePicture);
