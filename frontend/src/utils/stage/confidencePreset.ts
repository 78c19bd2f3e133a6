/*
 * Converts a stage display to the document that the preset library stores, and back. On the way
 * out, each node's role and type move into confidenceRole and confidenceNodeType, and a plain
 * 'text' or 'shape' takes the place of the type. On the way back those two fields win, and the
 * design node's own role and type are only the fallback.
 */
import type { ConfidenceTarget, PresetDocument } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import {
  type ConfidenceFields,
  type ConfidenceNode,
  type ConfidenceNodeType,
  isConfidenceRole,
  STAGE_PALETTE,
} from './confidenceNode';

export interface ConfidencePreset {
  id: string;
  name: string;
  description?: string;
  targetType: ConfidenceTarget;
  canvasBackground: string;
  nodes: ConfidenceNode[];
}

/** The library knows only design nodes, so a stage display's own role and type travel beside theirs. */
interface StoredConfidenceNode extends PresetNode, ConfidenceFields {
  confidenceRole?: string;
  confidenceNodeType?: ConfidenceNodeType;
}

export function confidencePresetToPresetData({ nodes, ...preset }: ConfidencePreset): PresetDocument {
  const storedNodes = nodes.map(
    ({ role, type, ...fields }): StoredConfidenceNode => ({
      ...fields,
      type: type === 'text' || type === 'clock' ? 'text' : 'shape',
      autoHeight: false,
      resizeMode: 'fixed',
      confidenceRole: role,
      confidenceNodeType: type,
    }),
  );

  // The order matters: the preset's own description replaces the empty one, while version,
  // category and nodes come last so that nothing in the preset can override them.
  return { description: '', ...preset, version: '3.0', category: 'confidence', nodes: storedNodes };
}

function readNode({ confidenceRole, confidenceNodeType, ...node }: StoredConfidenceNode): ConfidenceNode {
  // The design role serves when no stage role was stored. If it is not a stage role either, the
  // check below turns it into undefined.
  const storedRole = confidenceRole ?? node.role;
  // Only a label whose whole text is '/' becomes a separator, and so takes the separator's colour
  // role; ' / ' with spaces stays a label.
  const role = storedRole === 'label' && node.staticText === '/' ? 'media-separator' : storedRole;

  return {
    ...node,
    type: confidenceNodeType ?? (node.type === 'text' ? 'text' : 'shape'),
    role: isConfidenceRole(role) ? role : undefined,
  };
}

export function normalizeConfidencePreset(
  preset: PresetDocument,
  liveTarget: ConfidenceTarget,
): ConfidencePreset {
  return {
    id: preset.id,
    name: preset.name,
    targetType: preset.targetType ?? liveTarget,
    canvasBackground: preset.canvasBackground ?? STAGE_PALETTE.stageBackground,
    nodes: preset.nodes.map(readNode),
  };
}
