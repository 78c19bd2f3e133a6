/**
 * Scores how alike two typed texts are, by an edit distance in which hitting a nearby key can cost
 * less than hitting a far one. The distance fills a table over the prefixes of both texts, and the
 * similarity is one minus that distance divided by the mean length. Caller options are laid over
 * the defaults, but the similarity always sets `normalized` itself.
 */
interface SimilarityOptions {
  /** Count the press of a neighbouring key as a small error. */
  useKeyboardProximity: boolean;
  insertionCost: number;
  deletionCost: number;
  /**
   * Applies only while `useKeyboardProximity` is off.
   */
  substitutionCost: number;
  transpositionCost: number;
  /** Divide the distance by the mean length of the two texts. */
  normalized: boolean;
}

const DEFAULT_SIMILARITY_OPTIONS: SimilarityOptions = {
  useKeyboardProximity: true,
  insertionCost: 1,
  deletionCost: 1,
  substitutionCost: 1,
  transpositionCost: 1,
  normalized: false,
};

const QWERTY_KEY_GRID = new Map(
  ['`1234567890-=', 'qwertyuiop[]\\', "asdfghjkl;'", 'zxcvbnm,./'].flatMap((keys, row) =>
    [...keys].map((key, column) => [key, { row, column }] as const),
  ),
);

/**
 * Must stay in ascending order, since the first entry that reaches the distance wins.
 */
const COST_BY_KEY_DISTANCE = [
  { upTo: 0.25, cost: 0.1 },
  { upTo: 0.4, cost: 0.2 },
  { upTo: 0.55, cost: 0.4 },
  { upTo: 0.7, cost: 0.6 },
  { upTo: 0.85, cost: 0.8 },
];

function getSubstitutionCost(a: string, b: string): number {
  const from = QWERTY_KEY_GRID.get(a);
  const to = QWERTY_KEY_GRID.get(b);
  if (!from || !to) return 1;

  // For "h" and "o", three columns and one row apart, this is about 0.48, which costs 0.4.
  const distance = (Math.hypot(from.column - to.column, from.row - to.row) / 8) ** 0.8;
  return COST_BY_KEY_DISTANCE.find(({ upTo }) => distance <= upTo)?.cost ?? 1;
}

/** Edit distance that ignores case and knows of swapped neighbours. */
export function weightedLevenshtein(
  first: string,
  second: string,
  options: Partial<SimilarityOptions> = {},
): number {
  const costs = { ...DEFAULT_SIMILARITY_OPTIONS, ...options };
  const a = first.toLowerCase();
  const b = second.toLowerCase();
  // Returns the plain cost even when `normalized` is set: "mark" against "" gives 4.
  if (a === '' || b === '') return a.length * costs.deletionCost + b.length * costs.insertionCost;

  const substitution = (x: string, y: string) => {
    if (x === y) return 0;
    return costs.useKeyboardProximity ? getSubstitutionCost(x, y) : costs.substitutionCost;
  };

  // One flat array holds the rows; cell (i, j) is the cost of turning the first i characters of
  // `a` into the first j of `b`.
  const width = b.length + 1;
  const table = new Float64Array((a.length + 1) * width);
  const at = (i: number, j: number) => table[i * width + j] ?? 0;
  for (let j = 1; j <= b.length; j++) table[j] = j * costs.insertionCost;

  for (let i = 1; i <= a.length; i++) {
    table[i * width] = i * costs.deletionCost;

    for (let j = 1; j <= b.length; j++) {
      // Looks back two characters in both texts, so it needs i and j above 1.
      const swapped = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1];
      table[i * width + j] = Math.min(
        at(i - 1, j) + costs.deletionCost,
        at(i, j - 1) + costs.insertionCost,
        at(i - 1, j - 1) + substitution(a.charAt(i - 1), b.charAt(j - 1)),
        swapped ? at(i - 2, j - 2) + costs.transpositionCost : Number.POSITIVE_INFINITY,
      );
    }
  }

  const distance = at(a.length, b.length);
  return costs.normalized ? distance / ((a.length + b.length) / 2) : distance;
}

/** How alike two typed texts are, from 0 to 1. */
export function keyboardAwareSimilarity(
  a: string,
  b: string,
  options: Partial<SimilarityOptions> = {},
): number {
  // The distance can exceed 1, as with one empty text, so the score is held at 0.
  return Math.max(0, 1 - weightedLevenshtein(a, b, { ...options, normalized: true }));
}
