import { BUILT_IN_PRESET_IDS } from '@shared/presets/builtIn/builtInIds';
import { slideUsesPreset, slotKindOfSlide } from '@shared/presets/library/effectivePreset';
import type { GroupV3 } from '@shared/timeline/group';
import type { TimelineItem } from '@shared/timeline/queries';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { completeSlideForMerge } from '@/services/presets/slidePayload';
import { log } from './timelineContext';

// One record that cannot be saved would make every later save of the service fail, so each is mended
// or refused on its way in.

export function withPresetId(slide: SlideV3): SlideV3 {
  if (slide.presetId) return slide;

  const presetId = slideUsesPreset(slide)
    ? BUILT_IN_PRESET_IDS[slotKindOfSlide(slide)]
    : MEDIA_PASSTHROUGH_PRESET_ID;
  return { ...slide, presetId };
}

export function groupWithPresetId(group: GroupV3): GroupV3 {
  return group.presetId ? group : { ...group, presetId: group.kind };
}

/** The slide with a preset id, and with the payload without which it would show nothing. */
export function admitSlide(slide: SlideV3, group?: GroupV3): SlideV3 {
  return withPresetId(completeSlideForMerge(slide, group?.songMetadata) ?? slide);
}

/** False, with an error in the log, when any record has no kind or embeds a whole preset. */
export function areAdmissible(records: readonly TimelineItem[], action: string): boolean {
  if (records.some((record) => 'presetData' in record && record.presetData != null)) {
    log.error(`V3 VIOLATION: ${action} record contains embedded presetData`);
    return false;
  }
  if (records.some((record) => !record.kind)) {
    log.error(`${action} refused: a record has no kind`);
    return false;
  }
  return true;
}
