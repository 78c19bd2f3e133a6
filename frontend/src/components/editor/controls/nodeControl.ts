import type { PresetNode } from '@shared/presets/node';

/** A control that shows some fields of a node and hands back changes to them. */
export interface NodeControlProps {
  node: PresetNode;
  onChange(changes: Partial<PresetNode>): void;
}
