import { catalogWeightsOf, type Face } from './postPicture';

const LEAST_BOLD_WEIGHT = 600;
const BOLD_WEIGHT = 700;
const HEAVIEST_REGULAR_WEIGHT = 500;

/** A song's title stands bold among lighter words. Null for a family that has no bold letters. */
export function titleFacesOf(face: Face): { title: Face; others: Face } | null {
  const weights = catalogWeightsOf(face.fontFamily);
  const [lightest, heaviest] = [weights[0], weights.at(-1)];
  if (!lightest || !heaviest || heaviest < LEAST_BOLD_WEIGHT) return null;

  const others = weights.findLast((weight) => weight <= HEAVIEST_REGULAR_WEIGHT) ?? lightest;
  const title = weights.findLast((weight) => weight <= BOLD_WEIGHT) ?? BOLD_WEIGHT;
  return {
    title: { ...face, fontWeight: String(title) },
    others: { ...face, fontWeight: String(others) },
  };
}
