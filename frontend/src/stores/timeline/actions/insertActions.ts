/*
 * Brings records into the timeline: one slide, a group with its children, a prepared batch or a
 * whole new timeline. The first three stop when `isBlocked` says so and refuse records that are
 * not admissible, before any state changes. Slides are then prepared and committed together with
 * the order, and `selfHeal` gets the prepared slides after the commit. `replaceTimeline` skips the
 * block, since it is the call that ends hydration.
 */
import type { ContentRecord } from '@shared/presets/content/contentRecord';
import type { GroupV3 } from '@shared/timeline/group';
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';
import type { TimelineV3 } from '@shared/timeline/timeline';
import { timelineErrors } from '@shared/timeline/timelineErrors';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import { draftRecords, insertedAt, putGroup, putSlides, standingAlone } from '@/utils/timeline/edits';
import { admitSlide, areAdmissible, groupWithPresetId, withPresetId } from '../admission';
import { mergeWithCachedPreset, selfHeal } from '../presetMerge';
import { representLiveSlideIfAmong } from '../representLiveSlide';
import { slideFromContentRecord } from '../slideFromContentRecord';
import { log, type TimelineContext } from '../timelineContext';

/** A prepared batch of records, written as one undo step. */
interface TimelineItemsWrite {
  /**
   * May mix new, edited and untouched slides. A slide that is the very object already stored
   * counts as untouched.
   */
  slides?: readonly SlideV3[];
  groups?: readonly GroupV3[];
  removeSlideIds?: readonly string[];
  removeGroupIds?: readonly string[];
  /** The `replace` ids leave the order; then `place` enters it. */
  topLevel?: { replace: readonly string[]; place?: { id: string; index: number } | null };
}

export interface InsertActions {
  /** Answers the slide's fresh id, or nothing when it was refused. A group without its children is. */
  insertSlide(value: TimelineItem | ContentRecord, index: number): string | undefined;
  /** Gives the group and every child a fresh id. Answers the group's, or nothing when it was refused. */
  insertGroupWithChildren(group: GroupV3, children: readonly SlideV3[], index: number): string | undefined;
  writeTimelineItems(write: TimelineItemsWrite): 'written' | 'hydrating' | 'invalid';
  /** Ends hydration. */
  replaceTimeline(timeline: TimelineV3): void;
}

export function reportGroupCreated(kind: string, childCount: number): void {
  emitTelemetry({ kind: 'group.created', v: 1, props: { type: kind, childCount } });
}

export function createInsertActions(context: TimelineContext): InsertActions {
  const { get, current, commit, isBlocked } = context;

  return {
    insertSlide(value, index) {
      if (isBlocked('insertSlide')) return undefined;

      // The `fields` member tells a content record from a timeline item. It is converted first, so
      // the checks below see one shape.
      const record = 'fields' in value ? slideFromContentRecord(value) : value;
      if (isGroup(record)) {
        log.error('insertSlide refused: a group must come with its children');
        return undefined;
      }
      if (!areAdmissible([record], 'insertSlide')) return undefined;

      // The new id comes after the spread and replaces the one brought along, so inserting the
      // same slide twice gives two entries.
      const slide = mergeWithCachedPreset(admitSlide({ ...standingAlone(record), id: crypto.randomUUID() }));
      log.info(`Inserting slide "${slide.id}" at index ${index}`);
      // The record and its place in the order go into one commit, so no state shows an id in the
      // order without its slide.
      commit({
        slides: new Map(current().slides).set(slide.id, slide),
        timelineOrder: insertedAt(current().timelineOrder, index, slide.id),
        initialized: true,
      });
      selfHeal(context, [slide]);
      return slide.id;
    },

    insertGroupWithChildren(given, givenChildren, index) {
      const action = 'insertGroupWithChildren';
      // The group and its children are checked as one list, so a single inadmissible child refuses
      // the whole insertion.
      if (isBlocked(action) || !areAdmissible([given, ...givenChildren], action)) return undefined;
      if (givenChildren.length === 0) {
        log.error(`${action} refused: the group has no children`);
        return undefined;
      }

      // The group comes first because the children need its fresh id as their `parentId`.
      const group = groupWithPresetId({ ...given, id: crypto.randomUUID() });
      const children = givenChildren.map((child) =>
        mergeWithCachedPreset(admitSlide({ ...child, id: crypto.randomUUID(), parentId: group.id }, group)),
      );

      const draft = draftRecords(current());
      putSlides(draft, children);
      // The child ids are passed explicitly: the children have just been given new ids, so the
      // list inside `given` no longer names them.
      putGroup(
        draft,
        group,
        children.map((child) => child.id),
      );
      commit({
        ...draft,
        timelineOrder: insertedAt(current().timelineOrder, index, group.id),
        initialized: true,
      });

      selfHeal(context, children);
      reportGroupCreated(group.kind, children.length);
      return group.id;
    },

    writeTimelineItems({ slides = [], groups = [], removeSlideIds = [], removeGroupIds = [], topLevel }) {
      if (isBlocked('writeTimelineItems')) return 'hydrating';
      if (!areAdmissible([...slides, ...groups], 'writeTimelineItems')) return 'invalid';

      const before = current();
      // Compares by reference, so an edited copy counts as changed even when its contents are
      // equal. A changed slide that already carries `mergedData` is not merged again; the others
      // are admitted and merged with their cached preset.
      const changed = slides
        .filter((slide) => slide !== before.slides.get(slide.id))
        .map((slide) => (slide.mergedData ? withPresetId(slide) : mergeWithCachedPreset(admitSlide(slide))));

      const draft = draftRecords(before);
      // Removal runs before the additions, so an id that is both removed and written ends up
      // present.
      for (const id of removeSlideIds) draft.slides.delete(id);
      for (const id of removeGroupIds) draft.groups.delete(id);
      // The prepared versions follow the given ones, so that for a changed slide the prepared
      // record is put last. Untouched slides occur in the first list alone.
      putSlides(draft, [...slides, ...changed]);
      // The groups go in as given, so that the check below judges the caller's own child lists.
      for (const group of groups) draft.groups.set(group.id, groupWithPresetId(group));

      const timelineOrder = rewriteOrder(before.timelineOrder, topLevel);
      // The check runs on the draft together with the new order. On an error the draft is dropped,
      // and the current timeline stays as it was.
      const errors = timelineErrors({ ...draft, timelineOrder });
      if (errors.length > 0) {
        log.error('writeTimelineItems refused: a group child is missing or not its own', errors);
        return 'invalid';
      }

      // Runs after the check has passed, so `putGroup` works on groups whose children are known to
      // be there.
      for (const group of groups) putGroup(draft, groupWithPresetId(group));
      commit({ ...draft, timelineOrder });

      selfHeal(context, changed);
      // Comes after the commit and passes the changed slides alone, so a batch of untouched slides
      // gives it an empty list.
      representLiveSlideIfAmong(
        get,
        changed.map((slide) => slide.id),
      );
      return 'written';
    },

    // Slides and groups get their preset ids here, but no merge with a cached preset takes place.
    // Both rehydration lists are emptied too, so ids waiting from the former timeline are
    // forgotten, and new ones must be registered after this call.
    replaceTimeline({ timelineOrder, slides, groups }) {
      log.info(`[HYDRATION] Replacing timeline with V3 data: ${slides.size} slides, ${groups.size} groups`);
      commit({
        timelineOrder,
        slides: new Map([...slides].map(([id, slide]) => [id, withPresetId(slide)])),
        groups: new Map([...groups].map(([id, group]) => [id, groupWithPresetId(group)])),
        initialized: true,
        isHydrating: false,
        rehydration: { pending: [], failed: [] },
      });
    },
  };
}

/**
 * The index counts positions after the removals. With order [a, b, c], replacing [b] and placing d
 * at 1 first leaves [a, c] and then gives [a, d, c]. The placed id is filtered out as well, so
 * moving an entry cannot list it twice: a placed at 2 gives [b, c, a]. Without `topLevel` the same
 * array comes back.
 */
function rewriteOrder(order: readonly string[], topLevel: TimelineItemsWrite['topLevel']): readonly string[] {
  if (!topLevel) return order;

  const { replace, place } = topLevel;
  const kept = order.filter((id) => !replace.includes(id) && id !== place?.id);
  return place ? insertedAt(kept, place.index, place.id) : kept;
}
