/**
 * Builds the lists of font families as plain data when the module loads. Each family passes
 * through one helper, which derives its ids from the name, splits its tags and fills in the
 * defaults, so a row states only what differs. The finished entries are grouped into one
 * catalogue, which keeps the fonts for designs apart from those for the program's own interface.
 * Nothing here looks for duplicates, so two rows that lead to the same id would both stay in the
 * list.
 */
export type FontCategory = 'sans-serif' | 'serif' | 'display' | 'handwriting';

export interface FontCatalogEntry {
  /**
   * Equal to `googleId` in each entry that the helper builds, so changing the one changes the
   * other. Anything that stores this id would lose its font after such a change.
   */
  catalogId: string;
  family: string;
  /**
   * Lower case with hyphens. It can differ from the family name: `Source Serif Pro` has
   * `source-serif-4`.
   */
  googleId: string;
  category: FontCategory;
  /** The weights on offer, ascending. */
  weights: readonly number[];
  /**
   * Set in every entry, as the helper starts from false.
   */
  italic: boolean;
  /**
   * Left undefined, not false, where a row doesn't give it, so test whether it is true and don't
   * compare it with false.
   */
  variable?: boolean;
  /** Shown in the font picker instead of the category's sample text. */
  previewText?: string;
  /**
   * Single words or hyphenated ones, in the order in which the row lists them. `titles-only` is
   * one tag.
   */
  tags: readonly string[];
}

/**
 * What a row may add or override. `catalogId` is not among these, because it follows from
 * `googleId`; family, category, weights and tags are required arguments instead.
 */
type FontDetails = Partial<Pick<FontCatalogEntry, 'googleId' | 'italic' | 'variable' | 'previewText'>>;

/**
 * Makes one entry from a short row. The weights are stored as given, neither sorted nor checked,
 * so the row itself must list them in ascending order. Tags come as one text with blanks between
 * them.
 */
function font(
  family: string,
  category: FontCategory,
  weights: number[],
  tags: string,
  details: FontDetails = {},
): FontCatalogEntry {
  // Replaces every blank, not just the first: `Shadows Into Light` becomes `shadows-into-light`. A
  // row needs its own `googleId` only where this rule gives the wrong id.
  const googleId = details.googleId ?? family.toLowerCase().replaceAll(' ', '-');

  // The details are spread last so that they win over the defaults: `italic: true` replaces the
  // false above it. A key passed explicitly as undefined would win too. Splitting an empty text
  // gives one empty tag, which the filter drops, so '' leads to an empty list.
  return {
    catalogId: googleId,
    family,
    googleId,
    category,
    weights,
    italic: false,
    tags: tags.split(' ').filter(Boolean),
    ...details,
  };
}

/** Every family a design may use. All of them ship with the program. */
export const PRESET_FONT_ENTRIES: readonly FontCatalogEntry[] = [
  font('Inter', 'sans-serif', [400, 500, 600, 700], 'clean modern readable ui', {
    italic: true,
    variable: true,
  }),
  font('Montserrat', 'sans-serif', [400, 500, 600, 700, 800], 'geometric modern headings', { italic: true }),
  font('Roboto', 'sans-serif', [300, 400, 500, 700], 'clean neutral google', { italic: true }),
  font('Open Sans', 'sans-serif', [400, 600, 700], 'friendly readable versatile', { italic: true }),
  font('Lato', 'sans-serif', [300, 400, 700, 900], 'warm stable professional', { italic: true }),
  font('Poppins', 'sans-serif', [400, 500, 600, 700], 'geometric friendly modern', { italic: true }),
  font('Nunito', 'sans-serif', [400, 600, 700, 800], 'rounded friendly soft', { italic: true }),
  font('Raleway', 'sans-serif', [400, 500, 600, 700], 'elegant thin headings', { italic: true }),
  font('Lora', 'serif', [400, 500, 600, 700], 'elegant reading traditional', { italic: true }),
  font('Playfair Display', 'serif', [400, 500, 600, 700, 800], 'elegant editorial contrast', {
    italic: true,
  }),
  font('Merriweather', 'serif', [300, 400, 700, 900], 'readable screen body', { italic: true }),
  font('PT Serif', 'serif', [400, 700], 'traditional readable classic', { italic: true }),
  font('Source Serif Pro', 'serif', [400, 600, 700], 'editorial readable professional', {
    italic: true,
    googleId: 'source-serif-4',
  }),
  font('Bebas Neue', 'display', [400], 'bold condensed impact headings', { previewText: 'WORSHIP' }),
  font('Oswald', 'display', [400, 500, 600, 700], 'condensed impact headlines', {
    previewText: 'BOLD FAITH',
  }),
  font('Anton', 'display', [400], 'impact bold poster', { previewText: 'GRACE' }),
  font('Passion One', 'display', [400, 700, 900], 'chunky friendly fun', { previewText: 'JOY' }),
  font('Righteous', 'display', [400], 'retro fun friendly', { previewText: 'PRAISE' }),
  font('Dancing Script', 'handwriting', [400, 500, 600, 700], 'script elegant cursive', {
    previewText: 'Amazing Grace',
  }),
  font('Pacifico', 'handwriting', [400], 'brush fun casual', { previewText: 'Blessed' }),
  font('Caveat', 'handwriting', [400, 500, 600, 700], 'handwritten casual notes', {
    previewText: 'with love',
  }),
  font('Sacramento', 'handwriting', [400], 'elegant script formal', { previewText: 'Forever Faithful' }),
  font('Nunito Sans', 'sans-serif', [400, 600, 700], 'clean modern readable'),
  font('DM Sans', 'sans-serif', [400, 500, 700], 'clean geometric readable'),
  font('Jost', 'sans-serif', [400, 500, 700], 'geometric modern headings'),
  font('Outfit', 'sans-serif', [400, 600, 700], 'geometric modern headings'),
  font('Source Sans 3', 'sans-serif', [400, 600, 700], 'humanist readable clean'),
  font('Libre Franklin', 'sans-serif', [400, 700], 'classic readable'),
  font('Roboto Condensed', 'sans-serif', [400, 700], 'condensed readable'),
  font('Fjalla One', 'sans-serif', [400], 'condensed impact headings'),
  font('Archivo Black', 'sans-serif', [400], 'bold wide poster headings'),
  font('EB Garamond', 'serif', [400, 600], 'classic scripture elegant', { italic: true }),
  font('Libre Baskerville', 'serif', [400, 700], 'classic scripture readable', { italic: true }),
  font('Cormorant Garamond', 'serif', [400, 600], 'elegant classic titles-only'),
  font('Cinzel', 'serif', [400, 700], 'classic headings titles-only'),
  font('DM Serif Display', 'serif', [400], 'editorial headings titles-only'),
  font('Great Vibes', 'handwriting', [400], 'script elegant titles-only', { previewText: 'Amazing Grace' }),
  font('Work Sans', 'sans-serif', [400, 600, 700], 'clean modern readable'),
  font('Figtree', 'sans-serif', [400, 600, 700], 'friendly modern readable'),
  font('Rubik', 'sans-serif', [400, 500, 700], 'rounded readable friendly'),
  font('Cabin', 'sans-serif', [400, 600, 700], 'humanist readable friendly'),
  font('Quicksand', 'sans-serif', [400, 600, 700], 'rounded friendly geometric'),
  font('Josefin Sans', 'sans-serif', [400, 600, 700], 'geometric headings titles-only'),
  font('Barlow Condensed', 'sans-serif', [400, 600, 700], 'condensed readable headings'),
  font('Big Shoulders', 'display', [400, 700], 'condensed impact headings titles-only', {
    previewText: 'WORSHIP',
  }),
  font('League Spartan', 'sans-serif', [400, 700], 'geometric bold headings'),
  font('Roboto Slab', 'serif', [400, 700], 'slab readable modern'),
  font('Crimson Pro', 'serif', [400, 600], 'classic scripture readable', { italic: true }),
  font('Bodoni Moda', 'serif', [400, 700], 'elegant editorial titles-only'),
  font('Marcellus', 'serif', [400], 'classic elegant headings'),
  font('Permanent Marker', 'handwriting', [400], 'marker handwritten bold', { previewText: 'Amazing Grace' }),
  font('Amatic SC', 'handwriting', [400, 700], 'handwritten condensed titles-only', {
    previewText: 'Amazing Grace',
  }),
  font('Mulish', 'sans-serif', [400, 700], 'clean friendly readable'),
  font('Lexend', 'sans-serif', [400, 600], 'accessible readable clean'),
  font('Instrument Serif', 'serif', [400], 'editorial elegant titles-only'),
  font('Bitter', 'serif', [400, 700], 'slab readable'),
  font('Alfa Slab One', 'display', [400], 'slab poster bold kids', { previewText: 'WORSHIP' }),
  font('Abril Fatface', 'display', [400], 'editorial poster titles-only', { previewText: 'WORSHIP' }),
  font('Fredoka', 'sans-serif', [400, 600], 'rounded kids friendly'),
  font('Lilita One', 'display', [400], 'rounded kids poster', { previewText: 'WORSHIP' }),
  font('Luckiest Guy', 'display', [400], 'kids poster bold', { previewText: 'WORSHIP' }),
  font('Kaushan Script', 'handwriting', [400], 'brush script titles-only', { previewText: 'Amazing Grace' }),
  font('Shadows Into Light', 'handwriting', [400], 'handwritten titles-only', {
    previewText: 'Amazing Grace',
  }),
  font('Questrial', 'sans-serif', [400], 'geometric clean titles-only'),
];

/**
 * `presetFonts` is the same array as above, not a copy, and must be declared before this line
 * runs. Manrope appears only under `uiFonts`, so code that goes through the preset entries alone
 * won't find it. Its empty tag text gives it no tags.
 */
export const FONT_CATALOG = {
  presetFonts: PRESET_FONT_ENTRIES,
  uiFonts: [font('Manrope', 'sans-serif', [400, 500, 600, 700, 800], '')],
};
