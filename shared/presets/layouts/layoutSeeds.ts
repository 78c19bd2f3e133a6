/*
 * Turns layout templates into nodes and describes the layouts of a category. The templates are
 * computed once, when the module loads, and each call spreads them into new objects with an id and
 * a place in the stack. A whole layout set gets its nodes at once, while a definition carries a
 * function that makes them on demand.
 */
import type { PresetCategory, PresetLayoutSet } from '../document';
import { DEFAULT_FONT_FAMILY, mintNodeId, type PresetNode } from '../node';
import { layerBaseZIndex, layerOfNodeType } from '../stacking';
import { isLivestreamLayout, LAYOUTS_BY_CATEGORY, type LayoutId, mainLayoutOf } from './layoutIds';
import { layoutTemplates } from './layoutTemplates';

const SEED_TEMPLATES = layoutTemplates({
  heading: { fontFamily: DEFAULT_FONT_FAMILY, fontWeight: '700' },
  body: { fontFamily: DEFAULT_FONT_FAMILY, fontWeight: '600' },
  accent: '#FFFFFF',
  band: '#494949',
});

/** The nodes a new layout starts with, under new ids on every call. */
export function seedLayoutNodes(layoutId: LayoutId): PresetNode[] {
  // The index is added to the base of the node's layer, so within one layer a later template lies
  // higher.
  return SEED_TEMPLATES[layoutId].map((template, index) => ({
    ...template,
    id: mintNodeId(isLivestreamLayout(layoutId) ? 'stream' : 'node'),
    zIndex: layerBaseZIndex(layerOfNodeType(template.type)) + index,
  }));
}

export function seededLayoutsFor(category: PresetCategory): PresetLayoutSet {
  return Object.fromEntries(
    LAYOUTS_BY_CATEGORY[category].map((id) => [id, { mainNodes: seedLayoutNodes(id) }]),
  );
}

export interface LayoutDefinition {
  id: LayoutId;
  label: string;
  icon: 'Music' | 'Disc' | 'Heading' | 'BookOpen' | 'AlignLeft' | 'Quote' | 'Square' | 'Monitor';
  description: string;
  seedNodes(): PresetNode[];
}

type Descriptor = Pick<LayoutDefinition, 'label' | 'icon' | 'description'>;

/**
 * Keyed by main layouts only, since a twin borrows the entry of its main layout.
 */
const DESCRIPTORS: Record<string, Descriptor> = {
  lyrics: { label: 'Lyrics', icon: 'Music', description: 'The words of a song' },
  'song-title': { label: 'Song title', icon: 'Disc', description: "A song's title and credits" },
  verse: { label: 'Verse', icon: 'BookOpen', description: 'A Bible verse with its reference' },
  title: { label: 'Title', icon: 'Heading', description: 'A heading with a subtitle' },
  body: { label: 'Body', icon: 'AlignLeft', description: 'Text under a heading' },
  quote: { label: 'Quote', icon: 'Quote', description: 'A quotation and its source' },
  passage: { label: 'Passage', icon: 'BookOpen', description: 'Scripture within a sermon' },
  confidence: { label: 'Stage', icon: 'Monitor', description: 'What the stage monitor shows' },
};

function describeLayout(id: LayoutId): Descriptor {
  // 'verse-livestream' finds the entry of 'verse' and becomes 'Verse (Online)'. An id without an
  // entry shows itself as the label, with the 'Square' icon.
  const main = DESCRIPTORS[mainLayoutOf(id)] ?? { label: id, icon: 'Square', description: '' };
  if (!isLivestreamLayout(id)) return main;
  return { ...main, label: `${main.label} (Online)`, description: `${main.description}, online` };
}

/** A category's layouts in order, livestream twins included. */
export function layoutDefinitionsFor(category: PresetCategory): LayoutDefinition[] {
  return LAYOUTS_BY_CATEGORY[category].map((id) => ({
    id,
    ...describeLayout(id),
    // A function rather than a list, so that using a definition twice does not give two layouts
    // the same node ids.
    seedNodes: () => seedLayoutNodes(id),
  }));
}
