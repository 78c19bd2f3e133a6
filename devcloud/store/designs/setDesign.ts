import type { StoreContentType } from '@cloud/store';
import type { PresetCategory, PresetDocument } from '@shared/presets/document';
import {
  isLivestreamLayout,
  LAYOUTS_BY_CATEGORY,
  type LayoutId,
  primaryLayoutFor,
} from '@shared/presets/layouts/layoutIds';
import { layoutTemplates, type NodeTemplate, type TypeStyle } from '@shared/presets/layouts/layoutTemplates';
import type { Box, NodeShadow } from '@shared/presets/node';
import type { TextRole } from '@shared/presets/roles/textRole';

/** The look of one design, from which all of its layouts are set. */
export interface DesignLook {
  type: TypeStyle;
  /** The colour of the words, and of the small print. */
  ink?: string;
  quietInk?: string;
  /** Under the words of every main layout, or under those of one alone. */
  background: NodeTemplate[] | Partial<Record<LayoutId, NodeTemplate[]>>;
  /** The part of the canvas that the words keep to, in fractions. */
  area?: Box;
  /** How large the words are, beside those of a new design. */
  scale?: number;
  align?: 'left' | 'center';
  isUppercase?: boolean;
  shadow?: NodeShadow;
  /** The stream shows the words alone over the picture, without a band behind them. */
  hasBareStream?: boolean;
}

const KINDS = { song: 'song', verse: 'scripture', slide: 'slide' } as const satisfies Record<
  StoreContentType,
  PresetCategory
>;
const LEFT_EDGE = 150 / 1920;
const WHOLE_CANVAS: Box = { x: 0, y: 0, width: 1, height: 1 };
const QUIET_ROLES: readonly (TextRole | undefined)[] = [
  'song-copyright',
  'verse-copyright',
  'verse-version',
  'slide-subtitle',
];
const CASED_ROLES: readonly (TextRole | undefined)[] = ['song-lyrics', 'song-title', 'slide-title'];
const STREAM_SHADOW: NodeShadow = { color: '#000000', opacity: 0.85, radius: 14, offset: { x: 0, y: 2 } };

function place(box: Box, { x, y, width, height }: Box): Box {
  return {
    x: x + box.x * width,
    y: y + box.y * height,
    width: box.width * width,
    height: box.height * height,
  };
}

function inked(template: NodeTemplate, look: DesignLook): NodeTemplate {
  const { ink = '#FFFFFF', quietInk = '#D5DAE6', type, isUppercase } = look;
  const colour = QUIET_ROLES.includes(template.role) ? quietInk : ink;

  return {
    ...template,
    fill: template.fill === type.accent ? type.accent : colour,
    ...(isUppercase && CASED_ROLES.includes(template.role) && { textTransform: 'uppercase' }),
  };
}

function setMainNode(template: NodeTemplate, look: DesignLook): NodeTemplate {
  const { area = WHOLE_CANVAS, scale = 1, align = 'center', shadow } = look;
  // Words that are set from the left all begin on one line.
  const box = place(align === 'left' ? { ...template, x: LEFT_EDGE } : template, area);

  if (template.type !== 'text') return { ...template, x: box.x, y: box.y };
  return {
    ...inked(template, look),
    ...box,
    align,
    fontSize: Math.round((template.fontSize ?? 0) * scale),
    ...(shadow && { shadow }),
  };
}

function setStreamNodes(templates: NodeTemplate[], look: DesignLook): NodeTemplate[] {
  if (!look.hasBareStream) return templates.map((node) => (node.type === 'text' ? inked(node, look) : node));

  return templates
    .filter(({ type }) => type === 'text')
    .map((node) => ({ ...inked(node, look), shadow: STREAM_SHADOW }));
}

/** Every layout of a kind in one look, each with the twin that the stream shows. */
export function setDesign(
  id: string,
  name: string,
  kind: StoreContentType,
  look: DesignLook,
): PresetDocument {
  const category = KINDS[kind];
  const templates = layoutTemplates(look.type);

  function nodesOf(layoutId: LayoutId) {
    const { background } = look;
    const behind = Array.isArray(background) ? background : (background[layoutId] ?? []);
    const nodes = isLivestreamLayout(layoutId)
      ? setStreamNodes(templates[layoutId], look)
      : [...behind, ...templates[layoutId].map((node) => setMainNode(node, look))];

    return nodes.map((node, zIndex) => ({ ...node, id: `${layoutId}-${node.role ?? zIndex}`, zIndex }));
  }

  return {
    id,
    name,
    category,
    version: '1.0',
    canvasBackground: '#000000',
    nodes: nodesOf(primaryLayoutFor(category)),
    layouts: Object.fromEntries(
      LAYOUTS_BY_CATEGORY[category].map((layoutId) => [layoutId, { mainNodes: nodesOf(layoutId) }]),
    ),
  };
}
