/*
 * Gives a selection of slides and groups another preset and carries it on to the library decks the
 * groups came from. `changeTimelinePreset` resolves the targets, checks and loads the preset, then
 * resolves them again for `restyle`, which commits the timeline change. `carryToLibraryDecks` must
 * follow that commit, because it joins its own step to the newest one in the history.
 */
import { presetFitsKind } from '@shared/presets/library/effectivePreset';
import type { GroupV3 } from '@shared/timeline/group';
import { slidesOf } from '@shared/timeline/queries';
import { errorName } from '@shared/utils/errorName';
import { SlideLibraryClient } from '@/stores/library/SlideLibraryClient';
import { usePresetStore } from '@/stores/presets/presetStore';
import { draftRecords, putSlides } from '@/utils/timeline/edits';
import { resolvePresetChangeTarget } from '@/utils/timeline/presetChangeTarget';
import { joinNewestStep } from '../../timelineHistory';
import { libraryDeckStep, warnLibraryBehind } from '../libraryDeckStep';
import { mergeWithCachedPreset } from '../presetMerge';
import { representLiveSlideIfAmong } from '../representLiveSlide';
import { log, type TimelineContext } from '../timelineContext';
import { reportPresetApplied } from './updateActions';

export interface PresetChangeActions {
  /** Gives a selection another design. False when it was refused. */
  changeTimelinePreset(ids: readonly string[], presetId: string): Promise<boolean>;
}

export function createPresetChangeActions({ get, current, commit }: TimelineContext): PresetChangeActions {
  // Reads the current state on each call, so two calls with an `await` between them can give
  // different answers.
  const targetOf = (ids: readonly string[]) =>
    resolvePresetChangeTarget(ids, current().slides, current().groups);

  function restyle(slideIds: readonly string[], seedGroups: readonly GroupV3[], presetId: string): void {
    // Slides and groups that already have the preset drop out. When none are left, nothing is
    // committed and no undo step arises.
    const slides = slidesOf(slideIds, current().slides).filter((slide) => slide.presetId !== presetId);
    const groups = seedGroups.filter((group) => group.presetId !== presetId);
    if (slides.length === 0 && groups.length === 0) return;

    const draft = draftRecords(current());
    putSlides(
      draft,
      slides.map((slide) => mergeWithCachedPreset({ ...slide, presetId })),
    );
    // The font calculation is taken off the group, since it was stored for the former preset. A
    // later calculation records the new preset id.
    for (const { fontCalculation: _, ...group } of groups) draft.groups.set(group.id, { ...group, presetId });
    commit(draft);

    const changedIds = slides.map((slide) => slide.id);
    // One report covers the whole change and names the kind of its first slide. Twelve restyled
    // slides give one event, and a change to groups alone gives none.
    if (slides[0]) reportPresetApplied(slides[0]);
    representLiveSlideIfAmong(get, changedIds);
  }

  return {
    async changeTimelinePreset(ids, presetId) {
      const { catalog, getPreset } = usePresetStore.getState();
      const { kind } = targetOf(ids);
      if (!kind) return refuse('nothing restylable in the targets', { count: ids.length });
      if (!presetFitsKind(catalog, presetId, kind))
        return refuse('preset does not fit the targets', { presetId, kind });
      // Loading comes before `restyle`, which merges the slides with the cached preset and does
      // not wait for one.
      if (!(await getPreset(presetId))) return refuse('preset could not be loaded', { presetId });

      // The targets are resolved again because slides or groups may have gone while the preset was
      // loading. Group ids without a record fall out through the empty array in `flatMap`.
      const { slideIds, seedGroupIds } = targetOf(ids);
      const seedGroups = seedGroupIds.flatMap((id) => current().groups.get(id) ?? []);
      restyle(slideIds, seedGroups, presetId);
      await carryToLibraryDecks(seedGroups, presetId);
      // Speaks for the timeline alone: a library deck that could not be saved leads to a warning,
      // not to `false`.
      return true;
    },
  };
}

function refuse(reason: string, details: object): false {
  log.warn(`changeTimelinePreset: ${reason}`, details);
  return false;
}

async function carryToLibraryDecks(groups: readonly GroupV3[], presetId: string): Promise<void> {
  let hasFailed = false;

  for (const { sourceDeckId = '' } of groups) {
    const deck = SlideLibraryClient.get(sourceDeckId);
    // Groups without a known deck, and decks that already have the preset, cause neither a history
    // step nor a save.
    if (!deck || deck.presetId === presetId) continue;

    // Holds the values for both directions, so undo can put the deck's former preset back. It is
    // joined before the save is awaited; for the first deck no other action can slip in between
    // the timeline commit and this step.
    joinNewestStep(libraryDeckStep(deck.id, { now: { presetId }, before: { presetId: deck.presetId } }));
    try {
      await SlideLibraryClient.update(deck.id, { presetId }, { isFromService: true });
    } catch (error) {
      // A failed deck does not stop the loop. The failure is remembered, so that several failed
      // decks lead to one warning at the end.
      hasFailed = true;
      log.error('changeTimelinePreset: could not save the preset on the library deck', {
        presetId,
        error: errorName(error),
      });
    }
  }

  if (hasFailed) warnLibraryBehind();
}
