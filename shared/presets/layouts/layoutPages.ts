/*
 * Visits the pages of a layout set, either to list them or to rebuild them through a change
 * function. Both ways number the pages alike, so a reference from the list matches the one a
 * change receives.
 */
import type { PresetLayout, PresetLayoutSet } from '../document';
import type { PresetNode } from '../node';

export interface PageReference {
  layout: string;
  /** 0 for a layout's main nodes, then its extra pages from 1. */
  page: number;
}

export interface LayoutPage {
  at: PageReference;
  nodes: PresetNode[];
}

type PageChange = (nodes: PresetNode[], at: PageReference) => PresetNode[];

/**
 * A layout with two extra pages gives pages 0, 1 and 2. The node arrays are the stored ones, not
 * copies.
 */
export function listLayoutPages(layouts: PresetLayoutSet | undefined): LayoutPage[] {
  return Object.entries(layouts ?? {}).flatMap(([layout, entry]) => [
    { at: { layout, page: 0 }, nodes: entry.mainNodes },
    ...(entry.extraPages ?? []).map(({ nodes }, index) => ({ at: { layout, page: index + 1 }, nodes })),
  ]);
}

function mapPagesOf(layout: string, entry: PresetLayout, change: PageChange): PresetLayout {
  const mainNodes = change(entry.mainNodes, { layout, page: 0 });
  const extraPages = entry.extraPages?.map((page, index) => ({
    ...page,
    nodes: change(page.nodes, { layout, page: index + 1 }),
  }));

  // A layout without extra pages does not gain an undefined key.
  return { ...entry, mainNodes, ...(extraPages && { extraPages }) };
}

export function mapLayoutPages(layouts: PresetLayoutSet, change: PageChange): PresetLayoutSet {
  return Object.fromEntries(
    Object.entries(layouts).map(([layout, entry]) => [layout, mapPagesOf(layout, entry, change)]),
  );
}
