import { type MergeContext, type MergedVersions, mergeVersions } from './mergeVersions';
import { hasVersionData, readVersions, type SongBody } from './songBody';
import { CLASH, type Sides, sameSlides, sameValue, theirsWins, threeWay } from './threeWay';

const SEPARATELY_MERGED_KEYS: ReadonlySet<string> = new Set(['slides', 'versions', 'defaultVersionId']);

/**
 * Settles two edits of one song as one song, or answers null when they clash in what has only one place: Original's
 * words, the title and the like. A clash inside another version never refuses: it becomes a version more.
 */
export function mergeSong(
  base: SongBody,
  ours: SongBody,
  theirs: SongBody,
  context: MergeContext,
): SongBody | null {
  if (![base, ours, theirs].some(hasVersionData)) return null;

  const members = mergeScalars({ base, ours, theirs });
  const slides = threeWay({ base: base.slides, ours: ours.slides, theirs: theirs.slides }, sameSlides);
  const [baseVersions, ourVersions, theirVersions] = [base, ours, theirs].map(readVersions);
  if (!members || slides === CLASH || !baseVersions || !ourVersions || !theirVersions) return null;

  const merged = mergeVersions({ base: baseVersions, ours: ourVersions, theirs: theirVersions }, context);
  const defaultVersionId = mergeDefaultVersionId({ base, ours, theirs }, merged);

  return {
    ...members,
    ...(slides !== undefined && { slides }),
    ...(merged.versions && { versions: merged.versions }),
    ...(defaultVersionId && { defaultVersionId }),
  };
}

function mergeScalars({ base, ours, theirs }: Sides<SongBody>): SongBody | null {
  const merged: SongBody = {};

  for (const name of Object.keys({ ...base, ...ours, ...theirs })) {
    if (SEPARATELY_MERGED_KEYS.has(name)) continue;

    const value = threeWay({ base: base[name], ours: ours[name], theirs: theirs[name] }, sameValue);
    if (value === CLASH) return null;
    if (value !== undefined) merged[name] = value;
  }
  return merged;
}

/** When the version that the pick names is gone, the other side's may still be there. */
function mergeDefaultVersionId(
  { base, ours, theirs }: Sides<SongBody>,
  { liveId }: MergedVersions,
): string | undefined {
  const live = (id: unknown) => (typeof id === 'string' ? liveId(id) : undefined);
  const [before, mine, cloud] = [base, ours, theirs].map((side) => side.defaultVersionId);

  const pick = theirsWins({ base: before, ours: mine, theirs: cloud }, sameValue);
  return pick === undefined ? undefined : (live(pick) ?? live(pick === cloud ? mine : cloud));
}
