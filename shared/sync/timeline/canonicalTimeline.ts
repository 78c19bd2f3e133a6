import type { GroupV3 } from '../../timeline/group';
import type { SlideV3 } from '../../timeline/slide';
import type { TimelineV3 } from '../../timeline/timeline';
import { withoutUndefined } from '../../utils/withoutUndefined';
import { serializeCanonical } from '../serializeCanonical';
import { type CanonicalFields, canonicalGroup, canonicalSlide } from './canonicalFields';

/**
 * Raised when the fields of a body change, except for a new one that is only written when set: every service gets a new
 * hash with it, and an upgraded computer would take its own service back from the cloud.
 */
export const TIMELINE_BODY_VERSION = 1;

export interface TimelineBody {
  /** The service as it travels: the same text on every computer that has the same service. */
  body: string;
  /** Licensed verse text was withheld. */
  hasOmittedScripture: boolean;
  itemCount: number;
  slideCount: number;
}

/** Fails for a service that another computer could not save. Messages name places and ids, never text. */
export function writeTimelineBody({ timelineOrder, slides, groups }: TimelineV3): TimelineBody {
  const sentSlides = new Map<string, CanonicalFields>();
  const sentGroups = new Map<string, CanonicalFields>();

  function send(id: string, path: string, missing: string): void {
    const slide = slides.get(id);
    if (!slide) throw new Error(`canonicalizeTimeline: ${missing} "${id}"`);
    if (sentSlides.has(id)) {
      throw new Error(`canonicalizeTimeline: slide "${id}" is reachable twice at "${path}"`);
    }
    sentSlides.set(id, canonicalSlide(slide, path));
  }

  for (const [index, id] of timelineOrder.entries()) {
    const path = `timelineOrder[${index}]`;
    const group = groups.get(id);
    if (!group) {
      send(id, path, `"${path}" references missing item`);
      continue;
    }

    for (const [childIndex, childId] of group.childIds.entries()) {
      send(childId, `${path}.childIds[${childIndex}]`, `group "${id}" references missing child`);
    }
    sentGroups.set(id, canonicalGroup(group, group.childIds));
  }

  return {
    body: serializeCanonical({
      schemaVersion: TIMELINE_BODY_VERSION,
      timelineOrder,
      slides: Object.fromEntries(sentSlides),
      groups: Object.fromEntries(sentGroups),
    }),
    hasOmittedScripture: [...sentSlides.values()].some((slide) => slide.textOmitted),
    itemCount: timelineOrder.length,
    slideCount: sentSlides.size,
  };
}

/**
 * The service without its ties to library decks, which bodies of earlier versions did not carry. By this a computer can
 * tell an upgrade from an edit.
 */
export function omitLinkKeys({ timelineOrder, slides, groups }: TimelineV3): TimelineV3 {
  return {
    timelineOrder,
    slides: new Map([...slides].map(([id, slide]) => [id, withoutDeckLinks(slide)])),
    groups: new Map(
      [...groups].map(([id, group]): [string, GroupV3] => [
        id,
        withoutUndefined({ ...group, sourceDeckId: undefined }),
      ]),
    ),
  };
}

function withoutDeckLinks(slide: SlideV3): SlideV3 {
  if (!slide.metadata) return slide;

  const { sectionId: _sectionId, sourceDeckId: _sourceDeckId, ...metadata } = slide.metadata;
  return { ...slide, metadata };
}
