import type {
  LetteringLookId,
  LogoCorner,
  PostFrame,
  PostPosition,
  PostSizeId,
  PostType,
} from './postPicture';

/** All that the place and the size of a post's words depend on. A plain value that is never changed. */
export interface WordsGeometry {
  type: PostType;
  size: PostSizeId;
  look: LetteringLookId;
  font?: string;
  textScale: number;
  position: PostPosition;
  /** Absent for words in the middle. */
  side?: 'left' | 'right';
  churchNameLine: boolean;
  logoCorner: LogoCorner | null;
  words: string;
  referenceLine: boolean;
  frame?: PostFrame;
  points?: readonly string[];
  boldTitle?: string;
}

/** Many measurements build on the same few, so each is made once for a geometry. */
export function oncePerGeometry<Value>(measure: (geometry: WordsGeometry) => Value) {
  const known = new WeakMap<WordsGeometry, { value: Value }>();

  return (geometry: WordsGeometry): Value => {
    const { value } = known.get(geometry) ?? { value: measure(geometry) };
    known.set(geometry, { value });
    return value;
  };
}
