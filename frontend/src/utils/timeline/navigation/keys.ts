import type { SlideV3 } from '@shared/timeline/slide';

/** Names a row of the service, or the gap between two rows. */
export type NavigationKey = string;

/** No row's key contains this character. */
const GAP_SEPARATOR = '\0';

export interface Gap {
  beforeKey: NavigationKey | null;
  afterKey: NavigationKey | null;
}

interface ChildAddress {
  groupId: string;
  childId: string;
}

export const slideKey = (slideId: string): NavigationKey => `slide:${slideId}`;

export const headerKey = (groupId: string): NavigationKey => `header:${groupId}`;

export const childKey = (groupId: string, childId: string): NavigationKey => `child:${groupId}:${childId}`;

/** A group child as a drag target inside its group. */
export const miniKey = (groupId: string, childId: string): string => `mini:${groupId}:${childId}`;

export function presentKeyOfSlide({ id, parentId }: Pick<SlideV3, 'id' | 'parentId'>): NavigationKey {
  return parentId ? childKey(parentId, id) : slideKey(id);
}

export function makeGapKey(beforeKey: NavigationKey | null, afterKey: NavigationKey | null): NavigationKey {
  return `gap:${beforeKey ?? ''}${GAP_SEPARATOR}${afterKey ?? ''}`;
}

export function parseGapKey(key: NavigationKey): Gap | null {
  if (!key.startsWith('gap:')) return null;

  const [beforeKey, afterKey] = key.slice('gap:'.length).split(GAP_SEPARATOR);
  return { beforeKey: beforeKey || null, afterKey: afterKey || null };
}

export const parseSlideKey = (key: NavigationKey) => restAfter('slide:', key);

export const parseHeaderKey = (key: NavigationKey) => restAfter('header:', key);

/** A song's title row is another name for the header of its group. */
export const parseTitleKey = (key: NavigationKey) => restAfter('title:', key);

export const parseChildKey = (key: NavigationKey) => parseChildAddress('child:', key);

export const parseMiniKey = (key: string) => parseChildAddress('mini:', key);

export function groupIdOfKey(key: NavigationKey): string | null {
  return parseChildKey(key)?.groupId ?? parseHeaderKey(key);
}

export function slideIdOfKey(key: NavigationKey | null): string | null {
  return key && (parseChildKey(key)?.childId ?? parseSlideKey(key));
}

function restAfter(prefix: string, key: string): string | null {
  return (key.startsWith(prefix) && key.slice(prefix.length)) || null;
}

/** The first colon ends the group id; a child id may contain more. */
function parseChildAddress(prefix: string, key: string): ChildAddress | null {
  const rest = restAfter(prefix, key) ?? '';
  const colon = rest.indexOf(':');
  return colon > 0 ? { groupId: rest.slice(0, colon), childId: rest.slice(colon + 1) } : null;
}
