import { type Box, DEFAULT_FONT_FAMILY } from '@shared/presets/node';
import {
  CONFIDENCE_CANVAS,
  type ConfidenceNode,
  type ConfidenceRole,
  confidenceRoleColor,
  DEFAULT_CLOCK_CONFIG,
} from './confidenceNode';

const { WIDTH, HEIGHT, MARGIN, ZONE_GAP } = CONFIDENCE_CANVAS;

export const INNER_WIDTH = WIDTH - 2 * MARGIN;

const HALF_GAP = 16;
const HALF_WIDTH = (INNER_WIDTH - HALF_GAP) / 2;

/** From the top down, with each zone's share of the inner height. */
const ZONE_SHARES = { header: 0.08, main: 0.44, secondary: 0.38, footer: 0.1 };

/** The left edge within the zone, and the width. */
const SUB_REGIONS = {
  full: [0, INNER_WIDTH],
  left: [0, 0.3 * INNER_WIDTH],
  center: [0.3 * INNER_WIDTH, 0.4 * INNER_WIDTH],
  right: [0.7 * INNER_WIDTH, 0.3 * INNER_WIDTH],
  'left-half': [0, HALF_WIDTH],
  'right-half': [HALF_WIDTH + HALF_GAP, HALF_WIDTH],
} as const;

export type NodeLook = Partial<Omit<ConfidenceNode, keyof Box | 'id' | 'role'>>;

interface ZonePlacement extends NodeLook {
  zoneId: keyof typeof ZONE_SHARES;
  subRegion?: keyof typeof SUB_REGIONS;
  role: ConfidenceRole;
}

/** A node for a box given in canvas units. Its id comes from its role and place, so it is the same at every start. */
export function nodeAt(
  role: ConfidenceRole,
  { x, y, width, height }: Box,
  look: NodeLook = {},
): ConfidenceNode {
  return {
    id: `${role}-${Math.round(x)}-${Math.round(y)}`,
    role,
    type: role === 'clock' ? 'clock' : 'text',
    x: x / WIDTH,
    y: y / HEIGHT,
    width: width / WIDTH,
    height: height / HEIGHT,
    fontFamily: DEFAULT_FONT_FAMILY,
    fontSize: 48,
    fontWeight: '500',
    fill: confidenceRoleColor(role),
    align: 'center',
    verticalAlign: 'middle',
    ...(role === 'clock' && { clockConfig: DEFAULT_CLOCK_CONFIG }),
    ...look,
  };
}

export function nodeFromZone({ zoneId, subRegion = 'full', role, ...look }: ZonePlacement): ConfidenceNode {
  const heightOf = (share: number) => Math.round(share * (HEIGHT - 2 * MARGIN - 3 * ZONE_GAP));
  const zonesAbove = Object.values(ZONE_SHARES).slice(0, Object.keys(ZONE_SHARES).indexOf(zoneId));
  const y = zonesAbove.reduce((top, share) => top + heightOf(share) + ZONE_GAP, MARGIN);
  const [left, width] = SUB_REGIONS[subRegion];

  return nodeAt(role, { x: MARGIN + left, y, width, height: heightOf(ZONE_SHARES[zoneId]) }, look);
}
