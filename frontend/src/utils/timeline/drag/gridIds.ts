/**
 * Holds the ids of the grid's drag and drop targets, with a builder for each kind and parsers or
 * tests that read them back. Each pattern must change together with its builder, or drops stop
 * being recognised.
 */
export const GRID_SLIDE_KIND = 'grid-slide';
export const GRID_ROW_KIND = 'grid-row';
export const GRID_LIST_END_ID = 'grid-list-end';
export const GRID_BODY_ID = 'grid-body';

type Side = 'before' | 'after';

/** A slide that stands alone is its own item. */
export const gridSlideId = (itemId: string, slideId: string) => `grid-slide:${itemId}:${slideId}`;

export const gridRowId = (itemId: string) => `grid-row:${itemId}`;

export const gridInsertId = (itemId: string, side: Side) => `grid-insert:${itemId}:${side}`;

export const gridEndId = (itemId: string) => `grid-end:${itemId}`;

/** An item id holds no colon; a slide id may. */
export function parseGridSlideId(id: string): { itemId: string; slideId: string } | null {
  // The first colon after the prefix ends the item id: `grid-slide:g1:a:b` gives `g1` and `a:b`.
  // Without a match, both parts are undefined and the result is null.
  const [, itemId, slideId] = /^grid-slide:([^:]+):(.+)$/.exec(id) ?? [];
  return itemId && slideId ? { itemId, slideId } : null;
}

export const parseGridRowId = (id: string) => /^grid-row:(.+)$/.exec(id)?.[1] ?? null;

export const parseGridEndId = (id: string) => /^grid-end:(.+)$/.exec(id)?.[1] ?? null;

export const isGridInsertId = (id: string) => /^grid-insert:.+:(?:before|after)$/.test(id);

export const isGridDroppableId = (id: string) =>
  /^grid-(?:(?:slide|row|insert|end):|(?:list-end|body|list)$)/.test(id);
