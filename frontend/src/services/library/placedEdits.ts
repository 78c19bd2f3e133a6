import type { PlainTextSlideData } from '@shared/slides/deck';
import { slidesOf } from '@shared/timeline/queries';
import { withoutUndefined } from '@shared/utils/withoutUndefined';
import { runWithoutTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { editPlacedGroup, type PlacedGroup } from '@/utils/library/editPlacedGroup';
import { editPlacedSlide } from '@/utils/library/editPlacedSlide';
import { ownPresetIdOf } from '@/utils/timeline/groups/groupRecords';
import { keepLiveSlide } from './leavingSlides';
import { deckEdit, type LibraryEdit } from './libraryEdits';

/** An edit as it concerns one group of the service. */
interface GroupEdit {
  groupId: string;
  form?: string;
  built?: { before: PlacedGroup; after: PlacedGroup };
}

/** What the edit means for each group that shows the item. */
export function groupEditsOf(edit: LibraryEdit, madeIn?: string): Promise<GroupEdit[]> {
  const { groups } = useUnifiedStore.getState().timeline;
  return Promise.all(
    [...groups.values()]
      .filter((group) => group.id !== madeIn && edit.formIn(group) !== undefined)
      .map(async (group) => ({
        groupId: group.id,
        form: edit.formIn(group),
        built: await edit.build(group),
      })),
  );
}

/** What the edit means for the item's slides that stand outside of its groups. */
function slideEditsOf(edit: LibraryEdit) {
  const { slides, groups } = useUnifiedStore.getState().timeline;
  return [...slides.values()].flatMap((slide) => {
    const built = edit.buildSlide?.(slide);
    const group = groups.get(slide.parentId ?? '');
    return built && !(group && edit.formIn(group) !== undefined) ? { slide, ...built } : [];
  });
}

/** The service takes an item's new words, but is set in the designs that were chosen for it there. */
export function keepsOtherDesign(edit: LibraryEdit, groupEdits: readonly GroupEdit[]): boolean {
  if (!edit.chosenPresetId) return false;

  const { slides, groups } = useUnifiedStore.getState().timeline;
  const placed = groupEdits.flatMap(({ groupId, built }) => (built && groups.get(groupId)) ?? []);
  const presetIds = [
    ...placed.map((group) => ownPresetIdOf(group) ?? slides.get(group.childIds[0] ?? '')?.presetId),
    ...slideEditsOf(edit).map(({ slide }) => slide.presetId),
  ];
  return presetIds.some((presetId) => presetId !== edit.chosenPresetId);
}

/**
 * Writes the edit into those groups, and into the item's slides that stand outside of them. Answers whether the service
 * keeps something that the edit would have changed.
 */
export function placeEdit(edit: LibraryEdit, groupEdits: readonly GroupEdit[]): boolean {
  const { timeline } = useUnifiedStore.getState();

  const groupResults = groupEdits.flatMap(({ groupId, form, built }) => {
    const group = timeline.groups.get(groupId);
    // A version that was chosen meanwhile has the new words already.
    if (!built || !group || edit.formIn(group) !== form) return [];
    const children = slidesOf(group.childIds, timeline.slides);
    return editPlacedGroup({ group, children }, built.before, built.after, edit);
  });
  const slideResults = slideEditsOf(edit).map(({ slide, before, after }) =>
    editPlacedSlide(slide, before, after, edit.textOf),
  );

  const { kept: edited, noteLost } = keepLiveSlide(groupResults.flatMap(({ placed }) => placed ?? []));
  const slides = [
    ...edited.flatMap(({ children }) => children),
    ...slideResults.flatMap(({ placed }) => placed ?? []),
  ];
  const keptIds = new Set(slides.map(({ id }) => id));
  const removeSlideIds = edited
    .flatMap(({ group }) => timeline.groups.get(group.id)?.childIds ?? [])
    .filter((id) => !keptIds.has(id));

  const write = { slides, groups: edited.map(({ group }) => group), removeSlideIds };
  if (slides.length > 0 && timeline.writeTimelineItems(write) === 'written') noteLost();
  renameVersions(edit, groupEdits);
  return [...groupResults, ...slideResults].some(({ keepsOwn }) => keepsOwn);
}

/** What a song's version is called is no edit of the service, and no undo there takes it back. */
function renameVersions(edit: LibraryEdit, groupEdits: readonly GroupEdit[]): void {
  const { timeline } = useUnifiedStore.getState();
  const groups = groupEdits.flatMap(({ groupId, form, built }) => {
    const group = timeline.groups.get(groupId);
    const { versionId, versionName } = built?.after.group.songMetadata ?? {};
    if (!built || !group || edit.formIn(group) !== form || group.songMetadata?.versionName === versionName)
      return [];
    return { ...group, songMetadata: withoutUndefined({ ...group.songMetadata, versionId, versionName }) };
  });
  if (groups.length > 0) runWithoutTimelineHistory(() => timeline.writeTimelineItems({ groups }));
}

/** An edit that was made to a deck in one place of the service reaches the others in the same undo step. */
export async function followInService(
  before: PlainTextSlideData,
  after: PlainTextSlideData,
  madeIn: string,
): Promise<void> {
  const edit = deckEdit(before, after);
  placeEdit(edit, await groupEditsOf(edit, madeIn));
}
