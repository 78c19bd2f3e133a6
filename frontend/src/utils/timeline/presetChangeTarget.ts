import type { SlotKind } from '@shared/presets/builtIn/builtInIds';
import { slideUsesPreset, slotKindOfSlide } from '@shared/presets/library/effectivePreset';
import type { GroupKind, GroupV3 } from '@shared/timeline/group';
import { type Groups, parentOf, type Slides, slidesOf } from '@shared/timeline/queries';
import type { SlideV3 } from '@shared/timeline/slide';

/** Groups whose own preset follows their children's. */
const PRESET_SEED_GROUP_KINDS: readonly GroupKind[] = ['SONG', 'SCRIPTURE', 'SERMON'];

/** Without a `kind` there is nothing to restyle. */
export interface PresetChangeTarget {
  kind?: SlotKind;
  slideIds: string[];
  seedGroupIds: string[];
}

/** What a preset change of a selection touches. Locked groups and mixed kinds of content refuse it. */
export function resolvePresetChangeTarget(
  ids: readonly string[],
  slides: Slides,
  groups: Groups,
): PresetChangeTarget {
  const nothing = { slideIds: [], seedGroupIds: [] };
  const taken = new Set<SlideV3>();
  const seedGroupIds = new Set<string>();

  for (const id of ids) {
    const slide = slides.get(id);
    const group = slide ? parentOf(slide, groups) : groups.get(id);
    if (group?.isLocked) return nothing;

    if (group && (!slide || standsForGroup(slide, group))) {
      if (PRESET_SEED_GROUP_KINDS.includes(group.kind)) seedGroupIds.add(group.id);
      for (const child of slidesOf(group.childIds, slides)) {
        if (followsGroup(child, group)) taken.add(child);
      }
    } else if (slide && slideUsesPreset(slide)) {
      taken.add(slide);
    }
  }

  const [kind, another] = new Set([...taken].map(slotKindOfSlide));
  if (!kind || another) return nothing;
  return { kind, slideIds: [...taken].map((slide) => slide.id), seedGroupIds: [...seedGroupIds] };
}

/** The verses in a sermon keep a design of their own. */
function followsGroup(child: SlideV3, group: GroupV3): boolean {
  return slideUsesPreset(child) && (group.kind !== 'SERMON' || slotKindOfSlide(child) === 'slide');
}

function standsForGroup(child: SlideV3, group: GroupV3): boolean {
  return group.kind === 'SONG' || (group.kind === 'SERMON' && followsGroup(child, group));
}
