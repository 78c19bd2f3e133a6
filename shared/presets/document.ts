import type { CanvasSize } from './canvas';
import type { NodeShadow, PresetNode } from './node';

export const PRESET_SCHEMA_ID = 'orvane.preset/v3';
const LEGACY_PRESET_SCHEMA_ID = 'orvane-preset-v3';

export const PRESET_CATEGORIES = ['song', 'scripture', 'slide', 'confidence'] as const;
export type PresetCategory = (typeof PRESET_CATEGORIES)[number];

/** The content a confidence-monitor design is for. */
export type ConfidenceTarget = 'verse' | 'song' | 'slide' | 'media' | 'blank';

export interface PresetLayout {
  /** Page 0. */
  mainNodes: PresetNode[];
  /** Pages 1, 2, ... */
  extraPages?: { nodes: PresetNode[] }[];
  /** The three stream fields are the older form of the livestream twin. */
  streamNodes?: PresetNode[];
  streamEnabled?: boolean;
  streamBackground?: unknown;
}

export type PresetLayoutSet = Record<string, PresetLayout>;

export interface PackMembership {
  packId: string;
  variantType: string;
  isSourceVariant?: boolean;
}

interface PresetTheme extends Pick<PresetNode, 'fontFamily' | 'fontWeight' | 'lineHeight'> {
  baseFontSize?: number;
  textColor?: string;
  textShadow?: NodeShadow;
}

interface RoleStyle
  extends Pick<
    PresetNode,
    'fontSize' | 'fontFamily' | 'fontWeight' | 'fill' | 'align' | 'verticalAlign' | 'lineHeight'
  > {
  textShadow?: NodeShadow;
}

/** The design of a slide. A plain value: copy it before changing it. */
export interface PresetDocument {
  $schema?: string;
  id: string;
  name: string;
  description?: string;
  version?: string;
  /** Absent means "slide". */
  category?: PresetCategory;
  targetType?: ConfidenceTarget;
  themeId?: string;
  /** Both are derived from the nodes when absent. */
  theme?: PresetTheme;
  roleStyles?: Record<string, RoleStyle>;
  packMembership?: PackMembership;
  canvasBackground?: string;
  /** Absent means the projector canvas. */
  canvasSize?: CanvasSize;
  layouts?: PresetLayoutSet;
  /** The primary layout's main nodes, for readers that know no layouts. */
  nodes: PresetNode[];
  createdAt?: string;
  modifiedAt?: string;
  metadata?: Record<string, unknown>;
}

export function isAcceptedPresetSchemaId(id: unknown): boolean {
  return id === PRESET_SCHEMA_ID || id === LEGACY_PRESET_SCHEMA_ID;
}

export function isPresetCategory(value: unknown): value is PresetCategory {
  return PRESET_CATEGORIES.some((category) => category === value);
}

export function categoryOf(document: { category?: string }): PresetCategory {
  return isPresetCategory(document.category) ? document.category : 'slide';
}

const THUMBNAIL_PRESET_ID_PATTERN = /^[A-Za-z0-9_-]{1,128}$/;

/** The one id rule for preset files, thumbnail files and thumbnail addresses. */
export function isPresetFileId(id: unknown): id is string {
  return typeof id === 'string' && THUMBNAIL_PRESET_ID_PATTERN.test(id);
}
