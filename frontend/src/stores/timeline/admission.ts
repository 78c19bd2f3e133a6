import { BUILT_IN_PRESET_IDS } from '@shared/presets/builtIn/builtInIds';
import { slideUsesPreset, slotKindOfSlide } from '@shared/presets/library/effectivePreset';
import type { GroupV3 } from '@shared/timeline/group';
import { isGroup, type TimelineItem } from '@shared/timeline/queries';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { PresetResolver } from '@/stores/presets/presetResolver';
import { completeSlideForMerge } from '@/stores/presets/slidePayload';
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
  const complete = completeSlideForMerge(slide, group?.songMetadata);
  if (!complete && slideUsesPreset(slide)) {
    const layout = slide.layout ?? PresetResolver.inferLayoutFromKind(slide.kind);
    const step = layout ? 'reconstruct payload' : 'infer layout';
    log.warn(`self-heal: cannot ${step} for slide ${slide.id} (kind: ${slide.kind})`);
  }
  return withPresetId(complete ?? slide);
}

/** False, with an error in the log, when any record has no kind or embeds a whole preset. */
export function areAdmissible(records: readonly TimelineItem[], action: string): boolean {
  const embedding = records.find((record) => 'presetData' in record && record.presetData != null);
  if (embedding) {
    const noun = isGroup(embedding) ? 'Group' : 'Slide';
    const subject = action === 'writeTimelineItems' ? `${action} record` : noun;
    log.error(`V3 VIOLATION: ${subject} contains embedded presetData`, { action });
    return false;
  }
  if (records.some((record) => !record.kind)) {
    log.error(`${action} refused: a record has no kind`);
    return false;
  }
  return true;
}
