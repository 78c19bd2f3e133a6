import { sameValue } from '@shared/song/merge/threeWay';
import { renamedWith } from '@shared/timeline/copyMark';
import type { GroupV3 } from '@shared/timeline/group';
import type { SlideV3 } from '@shared/timeline/slide';
import { isPartOf, matchEditedTexts } from './matchEditedTexts';

/** A song or a deck as a group with its slides. */
export interface PlacedGroup {
  group: GroupV3;
  children: readonly SlideV3[];
}

interface EditedGroup {
  /** Nothing when the service stays as it is. */
  placed?: PlacedGroup;
  /** Whether the service keeps something that the edit would have changed. */
  keepsOwn: boolean;
}

/** How the slides of an item are told apart. */
export interface SlideFacts {
  textOf(slide: SlideV3): string;
  /** What a slide is known by however its words change. Without it, the most alike are taken for the same. */
  keyOf?(slide: SlideV3): string | undefined;
}

const payloadsOf = (slides: readonly SlideV3[]) => slides.map((slide) => slide.payload);

function areInOrder(positions: readonly (number | undefined)[]): boolean {
  const known = positions.filter((position) => position !== undefined);
  return known.every((position, index) => position >= (known[index - 1] ?? 0));
}

function matchKeys(before: readonly (string | undefined)[], after: readonly (string | undefined)[]) {
  return after.map((key) => {
    const position = key === undefined ? -1 : before.indexOf(key);
    return position < 0 ? undefined : position;
  });
}

/**
 * Brings an edit of the library's song or deck, given as it was built before and after, into a group of the service. A
 * slide that still says what that said takes the new words, and keeps its id and its own design. One that was removed
 * from the service stays away, and an order that was made there stays.
 */
export function editPlacedGroup(
  { group, children }: PlacedGroup,
  before: PlacedGroup,
  after: PlacedGroup,
  { textOf, keyOf }: SlideFacts,
): EditedGroup {
  const isRenamed = before.group.title !== after.group.title;
  const [keys = [], oldKeys = [], newKeys = []] = [children, before.children, after.children].map((slides) =>
    slides.map(keyOf ?? textOf),
  );
  const isSameInLibrary =
    sameValue(oldKeys, newKeys) && sameValue(payloadsOf(before.children), payloadsOf(after.children));
  if (!isRenamed && isSameInLibrary) return { keepsOwn: false };

  const [texts = [], oldTexts = [], newTexts = []] = [children, before.children, after.children].map(
    (slides) => slides.map(textOf),
  );
  /** For each slide of the service the old one that it shows, and for each new one the old one that it was made from. */
  const shown = keyOf ? matchKeys(oldKeys, keys) : matchEditedTexts(oldTexts, texts);
  // The library's deck has become another one, such as the next week's notices.
  if (keyOf && shown.every((old) => old === undefined)) return { keepsOwn: false };
  const origins = keyOf ? matchKeys(oldKeys, newKeys) : matchEditedTexts(oldTexts, newTexts);
  const successors = shown.map((old = -1) => origins.indexOf(old));
  // An undo in the service may have brought back what the library shows again only by this edit.
  for (const [position, key] of newKeys.entries()) {
    if (origins[position] !== undefined) continue;
    const back = keys.findIndex(
      (own, index) => own === key && shown[index] === undefined && successors[index] === -1,
    );
    if (back >= 0) successors[back] = position;
  }
  const isReordered = !areInOrder(shown);
  let keepsOwn = isReordered && !areInOrder(origins);

  const kept = children.flatMap((slide, index) => {
    const [old = -1, successor = -1] = [shown[index], successors[index]];
    const edited = after.children[successor];
    // A slide that has no place in the new song stays behind the one before it.
    const place = isReordered ? index : (successors.slice(0, index + 1).findLast((at) => at >= 0) ?? 0);
    if (sameValue(before.children[old]?.payload, edited?.payload)) return { slide, place };

    if (texts[index] !== oldTexts[old] && texts[index] !== newTexts[successor]) {
      keepsOwn = true;
      return { slide, place };
    }
    const { id, presetId } = slide;
    return edited ? { slide: { ...edited, id, presetId, parentId: group.id }, place } : [];
  });

  const added = after.children.flatMap((slide, position) => {
    if (origins[position] !== undefined || successors.includes(position)) return [];

    // A part that was cut off a slide comes in only where the service takes the rest of that slide too.
    const text = newTexts[position] ?? '';
    const isNew = keyOf !== undefined || !oldTexts.some((old) => isPartOf(text, old));
    const source = texts.findIndex((shownText) => oldTexts.includes(shownText) && isPartOf(text, shownText));
    keepsOwn ||= isNew && isReordered;
    if (isNew ? isReordered : source < 0) return [];
    return { slide: { ...slide, parentId: group.id }, place: isReordered ? source : position };
  });

  const edited = [...kept, ...added].toSorted((a, b) => a.place - b.place).map(({ slide }) => slide);
  if (edited.length === 0) return { keepsOwn: true };

  const editedGroup = {
    ...group,
    title: renamedWith(group.title, before.group.title, after.group.title),
    songMetadata: after.group.songMetadata,
    childIds: edited.map((slide) => slide.id),
  };
  const isSame = sameValue(group, editedGroup) && edited.every((slide, index) => slide === children[index]);
  return { placed: isSame ? undefined : { group: editedGroup, children: edited }, keepsOwn };
}
