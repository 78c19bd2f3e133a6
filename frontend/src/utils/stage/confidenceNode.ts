/*
 * Defines what one element of a stage display is made of: its role, type, colour and box on a 1920
 * by 1080 canvas. ROLE_COLORS is the one list of roles, since the role type, the guard and the
 * colour lookup all come from it, and a new entry there extends the three together. Boxes are kept
 * as fractions of the canvas, and placeNode multiplies them back into canvas units. Whether a node
 * is a progress bar can follow from its type or its role, and the layer type builds on that
 * answer.
 */
import type { LayerType } from '@shared/frames/layerType';
import type { Box, PresetNode } from '@shared/presets/node';

/**
 * MARGIN comes off both edges and ZONE_GAP stands between the four zones, which leaves 1080 - 96 -
 * 48 = 936 units of height for the zones to share.
 */
export const CONFIDENCE_CANVAS = { WIDTH: 1920, HEIGHT: 1080, MARGIN: 48, ZONE_GAP: 16 } as const;

/** Read from across a lit stage, so these stay the same whatever the workspace's theme. */
export const STAGE_PALETTE = {
  stageBackground: '#000000',
  primaryText: '#FFFFFF',
  titleText: '#F2F4F8',
  metaText: '#B0B5C0',
  nextText: '#A9B0BE',
  mutedText: '#959BA8',
  sectionText: '#FFD166',
  positionText: '#FFFFFF',
  durationText: '#B0B5C0',
  remainingText: '#FFD166',
  progressBar: '#74B6FF',
  progressTrack: '#2E3139',
  clockText: '#B0B5C0',
  notesText: '#FFE6A8',
  labelText: '#959BA8',
  dividerDefault: '#474D5A',
  dividerLine: '#474D5A',
  verseReferenceText: '#FFD166',
  upcomingText: '#8FC5FF',
  songTitleText: '#B0B5C0',
  songProgressText: '#B0B5C0',
  slideBodyText: '#FFFFFF',
  notesLabelText: '#FFD166',
} as const;

/**
 * The keys also occur in stored displays. A key renamed here is no longer recognised when such a
 * display is read, and its node ends up without a role.
 */
const ROLE_COLORS = {
  'current-content': STAGE_PALETTE.primaryText,
  'current-title': STAGE_PALETTE.titleText,
  'current-meta': STAGE_PALETTE.metaText,
  'next-content': STAGE_PALETTE.nextText,
  'next-title': STAGE_PALETTE.nextText,
  'next-meta': STAGE_PALETTE.mutedText,
  'song-progress': STAGE_PALETTE.mutedText,
  'song-section': STAGE_PALETTE.sectionText,
  'media-separator': STAGE_PALETTE.mutedText,
  'media-position': STAGE_PALETTE.positionText,
  'media-duration': STAGE_PALETTE.durationText,
  'media-remaining': STAGE_PALETTE.remainingText,
  'media-progress-bar': STAGE_PALETTE.progressBar,
  clock: STAGE_PALETTE.clockText,
  'presenter-notes': STAGE_PALETTE.notesText,
  label: STAGE_PALETTE.labelText,
  divider: STAGE_PALETTE.dividerDefault,
};

export type ConfidenceRole = keyof typeof ROLE_COLORS;

export type ConfidenceNodeType = 'text' | 'clock' | 'progress-bar' | 'preview-thumbnail' | 'shape';

export interface ClockConfig {
  /** As the computer writes the time when absent. */
  format?: '12h' | '24h';
  showSeconds: boolean;
  showAmPm: boolean;
  showDate: boolean;
  dateFormat?: 'weekday' | 'long' | 'numeric';
}

/**
 * nodeAt gives this very object to each clock that brings no config of its own, so changing it in
 * place would change all of those clocks.
 */
export const DEFAULT_CLOCK_CONFIG: ClockConfig = {
  showSeconds: false,
  showAmPm: true,
  showDate: false,
};

/** What a stage display's node has beyond the fields of a design node. */
export interface ConfidenceFields {
  staticText?: string;
  clockConfig?: ClockConfig;
  progressBarConfig?: {
    barColor?: string;
    backgroundColor?: string;
    height?: number;
    borderRadius?: number;
    showPercentage?: boolean;
  };
  previewConfig?: { showBorder?: boolean; borderColor?: string; borderRadius?: number };
}

/** One element of a stage display. Its box is in fractions of the confidence canvas. */
export interface ConfidenceNode extends Omit<PresetNode, 'type' | 'role'>, ConfidenceFields {
  type: ConfidenceNodeType;
  role?: ConfidenceRole;
}

export function isConfidenceRole(role: unknown): role is ConfidenceRole {
  // Object.hasOwn, unlike `in`, does not take inherited names such as 'toString' for roles.
  return typeof role === 'string' && Object.hasOwn(ROLE_COLORS, role);
}

export function confidenceRoleColor(role: ConfidenceRole): string {
  return ROLE_COLORS[role];
}

/**
 * The role alone must be enough: a shape stored without its own stage type is read back as
 * 'shape', not as 'progress-bar'.
 */
export function isProgressBar({ type, role }: ConfidenceNode): boolean {
  return type === 'progress-bar' || role === 'media-progress-bar';
}

export function confidenceLayerType(node: ConfidenceNode): LayerType {
  // The type is tested before the role, so a thumbnail stays media even with the role 'divider'.
  if (node.type === 'preview-thumbnail') return 'media';
  return node.type === 'shape' || node.role === 'divider' || isProgressBar(node) ? 'graphics' : 'text';
}

/** A node's box in canvas units, as a style. */
export function placeNode({ x, y, width, height }: Box) {
  const { WIDTH, HEIGHT } = CONFIDENCE_CANVAS;
  // An x of 0.025 gives a left of 48. Being absolute, the box is measured from its nearest
  // positioned ancestor.
  return {
    position: 'absolute',
    left: x * WIDTH,
    top: y * HEIGHT,
    width: width * WIDTH,
    height: height * HEIGHT,
  } as const;
}
