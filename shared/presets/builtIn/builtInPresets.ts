/*
 * Expands three short definitions into complete preset documents. The type style yields the node
 * templates of the layouts, the background goes beneath them, and each node's place in the joined
 * list becomes its `zIndex`. The primary layout's nodes also stand at the top level of the
 * document. The list for pickers draws on the same definitions and ids, so it agrees with the
 * documents without building them.
 */
import type { PresetDocument } from '../document';
import {
  isLivestreamLayout,
  LAYOUTS_BY_CATEGORY,
  type LayoutId,
  primaryLayoutFor,
} from '../layouts/layoutIds';
import { layoutTemplates, type NodeTemplate, type TypeStyle } from '../layouts/layoutTemplates';
import { type PresetMetadata, presetTypeForKind } from '../library/presetMetadata';
import type { PresetNode } from '../node';
import { glow, sky } from './backdrops';
import { BUILT_IN_PRESET_IDS, DEFAULT_SLOT_KINDS, type SlotKind } from './builtInIds';

interface BuiltInDefinition {
  name: string;
  type: TypeStyle;
  /**
   * Ordered from back to front. Livestream layouts leave these nodes out.
   */
  background: NodeTemplate[];
}

/**
 * In each background the sky comes first, because it fills the whole canvas and would cover a glow
 * placed before it. Glow centres may lie outside the canvas: `glow(1560, 1220, 1200, ...)` is
 * centred 140 pixels below the bottom edge, and its box starts at 360, 20 and is 2400 wide and
 * high.
 */
const DEFINITIONS: Record<SlotKind, BuiltInDefinition> = {
  song: {
    name: 'Evensong',
    type: {
      heading: { fontFamily: 'Montserrat', fontWeight: '700' },
      body: { fontFamily: 'Montserrat', fontWeight: '600' },
      accent: '#FFC58F',
      band: '#4C4190',
    },
    background: [
      sky('to-bottom', '#0A0B26', '#1C1450', '#35175C'),
      glow(160, 40, 1100, '56,92,235', 0.42),
      glow(1560, 1220, 1200, '214,62,132', 0.55),
      glow(1700, 1260, 760, '255,158,87', 0.6),
    ],
  },
  scripture: {
    name: 'Still Waters',
    type: {
      heading: { fontFamily: 'Lora', fontWeight: '600' },
      body: { fontFamily: 'Lora', fontWeight: '500' },
      accent: '#F0CF8A',
      band: '#21525F',
    },
    background: [
      sky('to-bottom', '#0A2F3F', '#07222F', '#04131C'),
      glow(960, -260, 1250, '46,170,176', 0.5),
      glow(960, -300, 680, '255,226,160', 0.5),
      glow(60, 1180, 900, '24,96,160', 0.38),
    ],
  },
  slide: {
    name: 'First Light',
    type: {
      heading: { fontFamily: 'Playfair Display', fontWeight: '700' },
      body: { fontFamily: 'Inter', fontWeight: '500' },
      accent: '#FFD08A',
      band: '#2E4A80',
    },
    background: [
      sky('to-bottom-right', '#14295A', '#0D1A3A', '#080E20'),
      glow(1880, -40, 1150, '58,120,226', 0.4),
      glow(120, 1260, 1150, '226,112,58', 0.5),
      glow(100, 1260, 640, '255,204,128', 0.55),
    ],
  },
};

/** The presets that need no library: every slide's last resort. */
export function buildBuiltInPreset(kind: SlotKind): PresetDocument {
  return buildPreset(BUILT_IN_PRESET_IDS[kind], kind, DEFINITIONS[kind]);
}

/** Every layout of a kind, set in the given type over the given background. */
export function buildPreset(
  id: string,
  kind: SlotKind,
  { name, type, background }: BuiltInDefinition,
): PresetDocument {
  // A template with a role gets an id such as `song-song-title`, the same in each layout that has
  // the role. One without a role is named by layout and place, such as `song-lyrics-0`, so its id
  // shifts when the background gains or loses a node.
  const templates = layoutTemplates(type);
  const nodesOf = (layoutId: LayoutId): PresetNode[] =>
    [...(isLivestreamLayout(layoutId) ? [] : background), ...templates[layoutId]].map((template, zIndex) => ({
      ...template,
      id: `${kind}-${template.role ?? `${layoutId}-${zIndex}`}`,
      zIndex,
    }));

  return {
    id,
    name,
    category: kind,
    version: '1.0',
    canvasBackground: '#141414',
    nodes: nodesOf(primaryLayoutFor(kind)),
    layouts: Object.fromEntries(LAYOUTS_BY_CATEGORY[kind].map((id) => [id, { mainNodes: nodesOf(id) }])),
  };
}

/** The built-in presets as pickers list them. */
export const BUILT_IN_PRESETS: readonly Pick<PresetMetadata, 'id' | 'name' | 'type' | 'category'>[] =
  DEFAULT_SLOT_KINDS.map((kind) => ({
    id: BUILT_IN_PRESET_IDS[kind],
    name: DEFINITIONS[kind].name,
    type: presetTypeForKind(kind),
    category: kind,
  }));
