import { z } from 'zod';
import { recordOf } from '../../bridge/contract';
import { gatherWords } from '../../timeline/gatherWords';
import type { GroupV3 } from '../../timeline/group';
import type { SlideV3 } from '../../timeline/slide';
import type { TimelineV3 } from '../../timeline/timeline';
import { TIMELINE_BODY_VERSION } from './canonicalTimeline';

export type ParsedTimeline =
  | { ok: true; timeline: TimelineV3 }
  | { ok: false; reason: 'malformed-json' | 'invalid-shape' | 'newer-version' };

const anyVersion = z.object({ schemaVersion: z.int() });

const timelineBody = z.object({
  timelineOrder: z.array(z.string()),
  slides: z.record(z.string(), recordOf<SlideV3>()).default({}),
  groups: z
    .record(z.string(), recordOf<GroupV3>().and(z.object({ childIds: z.array(z.string()) })))
    .default({}),
});

/**
 * Reads a service from the cloud back into slides and groups, and puts back what the body leaves to its structure. A
 * field that this version does not know is kept.
 */
export function parseCanonicalTimeline(body: string): ParsedTimeline {
  let parsed: unknown;
  try {
    parsed = JSON.parse(body);
  } catch {
    return { ok: false, reason: 'malformed-json' };
  }

  const version = anyVersion.safeParse(parsed);
  if (version.success && version.data.schemaVersion > TIMELINE_BODY_VERSION) {
    return { ok: false, reason: 'newer-version' };
  }

  const shape = timelineBody.safeParse(parsed);
  const timeline = version.success && shape.success ? rebuild(shape.data) : null;
  return timeline ? { ok: true, timeline } : { ok: false, reason: 'invalid-shape' };
}

/** Null when the order or a group names something that is not there. */
function rebuild(body: z.infer<typeof timelineBody>): TimelineV3 | null {
  const stored = {
    slides: new Map(Object.entries(body.slides)),
    groups: new Map(Object.entries(body.groups)),
  };
  const slides = new Map<string, SlideV3>();
  const groups = new Map<string, GroupV3>();

  for (const id of body.timelineOrder) {
    const group = stored.groups.get(id);
    if (group) groups.set(id, rebuildGroup(id, group));

    for (const [slideIndex, slideId] of (group?.childIds ?? [id]).entries()) {
      const slide = stored.slides.get(slideId);
      if (!slide) return null;
      slides.set(slideId, rebuildSlide(slideId, slide, group && { parentId: id, slideIndex }));
    }
  }
  return { timelineOrder: body.timelineOrder, slides, groups };
}

function rebuildSlide(
  id: string,
  slide: SlideV3,
  place: Pick<SlideV3, 'parentId' | 'slideIndex'> | undefined,
): SlideV3 {
  return { ...gatherWords(slide), id, ...place };
}

/** How groups were opened on the other computer does not travel. */
function rebuildGroup(id: string, group: GroupV3): GroupV3 {
  return {
    ...group,
    id,
    type: 'GROUP',
    totalSlides: group.childIds.length,
    isExpanded: false,
    renderChildren: false,
    animationPhase: 'collapsed',
  };
}
