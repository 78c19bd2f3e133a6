import { formatConflictDate } from '../../sync/conflictDate';
import { withoutUndefined } from '../../utils/withoutUndefined';
import type { SongVersion } from '../song';
import { ORIGINAL_VERSION_ID } from '../versions';
import { IMPLICIT_ORIGINAL, type SideVersions } from './songBody';
import { CLASH, type Sides, sameSlides, sameValue, theirsWins, threeWay } from './threeWay';

export interface MergeContext {
  /** This computer's seat. May be blank. */
  seatName: string;
  now: Date;
}

export interface MergedVersions {
  /** Nothing leaves the song without a list. */
  versions?: SongVersion[];
  /** The id under which a version lives on, for one that was folded into its twin too. */
  liveId(id: string): string | undefined;
}

type Versions = Sides<SideVersions>;

/** A clash keeps the cloud's version under the id, and ours beside it as a version of its own. */
interface Settled {
  kept: Map<string, SongVersion>;
  losing: Map<string, SongVersion>;
  /** Put together from both sides' fields. */
  combined: Set<string>;
}

/** Every member of a version but its id. One that is missing here would be dropped by every merge. */
const VERSION_FIELDS = { name: sameValue, slides: sameSlides, madeByClash: sameValue } satisfies Record<
  keyof Omit<SongVersion, 'id'>,
  typeof sameValue
>;

function sameVersion(a: SongVersion, b: SongVersion | undefined): boolean {
  return (
    b !== undefined &&
    VERSION_FIELDS.name(a.name, b.name) &&
    VERSION_FIELDS.slides(a.slides, b.slides) &&
    VERSION_FIELDS.madeByClash(a.madeByClash, b.madeByClash)
  );
}

export function mergeVersions(sides: Versions, context: MergeContext): MergedVersions {
  const original = mergeOriginal({
    base: sides.base.original,
    ours: sides.ours.original,
    theirs: sides.theirs.original,
  });

  const settled = settleVersions(sides);
  undoTwinFieldMerges(settled, sides, context);

  const mint = conflictedVersionMinter(sides, context);
  const candidates = keptOrder(settled.kept, sides).flatMap((version) => {
    const loser = settled.losing.get(version.id);
    return loser ? [version, mint(loser)] : [version];
  });
  const { others, foldedInto } = collapseDuplicates(candidates, sides.base);

  const live = new Set([ORIGINAL_VERSION_ID, ...others.map(({ id }) => id)]);
  const liveId = (id: string) => {
    const holder = foldedInto.get(id) ?? id;
    return live.has(holder) ? holder : undefined;
  };

  // A song that never had versions keeps its exact form, and with it its hash.
  const isPlain = others.length === 0 && sameVersion(original, IMPLICIT_ORIGINAL);
  const { base, ours, theirs } = sides;
  const isListed =
    !isPlain ||
    theirsWins({ base: base.listed, ours: ours.listed, theirs: theirs.listed }, (a, b) => a === b);
  return { liveId, ...(isListed && { versions: [original, ...others] }) };
}

function mergeOriginal({ base, ours, theirs }: Sides<SongVersion>): SongVersion {
  const pick = <Field extends keyof typeof VERSION_FIELDS>(field: Field) =>
    theirsWins({ base: base[field], ours: ours[field], theirs: theirs[field] }, VERSION_FIELDS[field]);

  return withoutUndefined({
    id: theirs.id,
    name: pick('name'),
    slides: pick('slides'),
    madeByClash: pick('madeByClash'),
  });
}

/** Null when both sides changed one field differently. */
function combineFields({ base, ours, theirs }: Sides<SongVersion>): SongVersion | null {
  const pick = <Field extends keyof typeof VERSION_FIELDS>(field: Field) =>
    threeWay({ base: base[field], ours: ours[field], theirs: theirs[field] }, VERSION_FIELDS[field]);

  const name = pick('name');
  const slides = pick('slides');
  const madeByClash = pick('madeByClash');
  if (name === CLASH || slides === CLASH || madeByClash === CLASH) return null;
  return withoutUndefined({ id: theirs.id, name, slides, madeByClash });
}

function settleVersions({ base, ours, theirs }: Versions): Settled {
  const settled: Settled = { kept: new Map(), losing: new Map(), combined: new Set() };
  const ids = new Set([...theirs.others, ...ours.others].map(({ id }) => id));

  for (const id of ids) {
    const [before, mine, cloud] = [base, ours, theirs].map((side) => side.byId.get(id));

    if (!mine || !cloud) {
      // An edit wins over a delete; a version that its one holder never touched is gone.
      const only = mine ?? cloud;
      if (only && !sameVersion(only, before)) settled.kept.set(id, only);
    } else if (sameVersion(mine, cloud) || sameVersion(mine, before)) {
      settled.kept.set(id, cloud);
    } else if (sameVersion(cloud, before)) {
      settled.kept.set(id, mine);
    } else {
      const combined = before && combineFields({ base: before, ours: mine, theirs: cloud });
      settled.kept.set(id, combined || cloud);
      if (combined) settled.combined.add(id);
      else settled.losing.set(id, mine);
    }
  }
  return settled;
}

/**
 * A combined version that came out like another would be folded away, and merging the result again would then read
 * that as a delete. Both halves are kept apart instead.
 */
function undoTwinFieldMerges(
  { kept, losing, combined }: Settled,
  { ours, theirs }: Versions,
  context: MergeContext,
): void {
  let undone: boolean;
  do {
    undone = false;
    for (const id of combined) {
      const version = kept.get(id);
      const [mine, cloud] = [ours.byId.get(id), theirs.byId.get(id)];
      if (!version || !mine || !cloud) continue;

      const others = [...kept.values()].filter((other) => other !== version);
      const losers = losing.values().map((loser) => decorated(loser, context));
      if (![...others, ...losers].some((other) => sameVersion(version, other))) continue;

      kept.set(id, cloud);
      losing.set(id, mine);
      combined.delete(id);
      undone = true;
    }
  } while (undone);
}

function decorated(loser: SongVersion, { seatName, now }: MergeContext): SongVersion {
  const stamp = [seatName.trim(), formatConflictDate(now)].filter(Boolean).join(', ');
  return { ...loser, name: `${loser.name} (${stamp})`, madeByClash: true };
}

/** An id that any side ever used is never used again: the next merge would take the version for that one. */
function conflictedVersionMinter({ base, ours, theirs }: Versions, context: MergeContext) {
  const used = new Set([base, ours, theirs].flatMap((side) => [...side.byId.keys()]));
  const stem = `v-${context.now.getTime().toString(36)}-c`;
  let count = 0;

  return (loser: SongVersion): SongVersion => {
    do count++;
    while (used.has(stem + count));
    return { ...decorated(loser, context), id: stem + count };
  };
}

/** The cloud's order. Ours follow the version that they followed here, so that merging again moves nothing. */
function keptOrder(kept: ReadonlyMap<string, SongVersion>, { ours, theirs }: Versions): SongVersion[] {
  const order = theirs.others.map(({ id }) => id).filter((id) => kept.has(id));
  let previous: string | undefined;

  for (const { id } of ours.others) {
    if (!kept.has(id)) continue;
    if (!order.includes(id))
      order.splice(previous === undefined ? order.length : order.indexOf(previous) + 1, 0, id);
    previous = id;
  }
  return order.flatMap((id) => kept.get(id) ?? []);
}

/** Folds away twins that this merge produced. Twins that were there before and untouched are the operator's own. */
function collapseDuplicates(candidates: readonly SongVersion[], base: SideVersions) {
  const others: SongVersion[] = [];
  const foldedInto = new Map<string, string>();

  for (const candidate of candidates) {
    const isUntouched = sameVersion(candidate, base.byId.get(candidate.id));
    const twin = isUntouched ? undefined : others.find((other) => sameVersion(candidate, other));
    if (twin) foldedInto.set(candidate.id, twin.id);
    else others.push(candidate);
  }
  return { others, foldedInto };
}
