/**
 * Holds the classes of a caption strip for three sizes, with their padding repeated as numbers.
 * With a four-pixel spacing step, `px-3 py-2` matches 12 and 8, so change both together.
 */
const STRIP = 'absolute inset-x-0 bottom-0 flex flex-col justify-end bg-linear-to-t to-transparent';

const CAPTIONS = {
  small: {
    container: `${STRIP} h-8 from-black/70 px-3 py-2`,
    text: 'shrink-0 truncate text-caption font-medium text-white',
    paddingX: 12,
    paddingY: 8,
  },
  large: {
    container: `${STRIP} h-10 from-black/70 px-4 py-3`,
    text: 'shrink-0 truncate text-small font-medium text-white',
    paddingX: 16,
    paddingY: 12,
  },
  header: {
    container: `${STRIP} h-12 from-black/90 px-4 py-3`,
    title: 'shrink-0 truncate text-small font-bold text-white',
    subtitle: 'shrink-0 truncate text-caption text-white/70',
    paddingX: 16,
    paddingY: 12,
  },
};

/** The look of the caption strip along the bottom edge of a thumbnail card. */
export function cardCaptionClasses<Size extends keyof typeof CAPTIONS>(size: Size) {
  // The type parameter narrows the result to one entry: `header` has `title` and `subtitle`, the
  // others `text`.
  return CAPTIONS[size];
}
