import { type CanvasSize, denormalizeNode } from '@shared/presets/canvas';
import { isNodeVisible, nodeTypeOf, type PresetNode } from '@shared/presets/node';
import { effectiveRoleOf, nodeRoleOf, type TextRole } from '@shared/presets/roles/textRole';
import { useEffect, useRef } from 'react';
import { useFontLoadTick } from '@/hooks/drawing/useFontLoadTick';
import { fitTextToBox } from '@/utils/drawing/text/fitTextToBox';

export interface FitReport {
  nodeId: string;
  role: TextRole;
  /** The size at which the text is drawn. */
  fontSize: number | undefined;
  shrunk: boolean;
  /** The text does not fit even at the smallest size. */
  overflows: boolean;
}

/** A placeholder is drawn faint, which what is typed into it must not be. */
const asEmptyBox = (node: PresetNode) =>
  node.isPlaceholder ? { ...node, text: '', isPlaceholder: false } : node;

/** A slide's merged nodes, whose boxes are fractions, as they are drawn on a canvas in pixels. */
export function toPixelNodes(nodes: readonly PresetNode[], { width, height }: CanvasSize): PresetNode[] {
  return nodes.map((node) => denormalizeNode(asEmptyBox(node), { width, height }));
}

export const isShownText = (node: PresetNode) => nodeTypeOf(node) === 'text' && isNodeVisible(node);

function fitReportOf(node: PresetNode): FitReport {
  const request = { ...node, text: node.text ?? '', role: effectiveRoleOf(node) };
  const { fontSize, scale, overflows } = fitTextToBox(request);
  return { nodeId: node.id, role: nodeRoleOf(node), fontSize, shrunk: scale < 1, overflows };
}

/** Tells how these text nodes, with their boxes in pixels, fit: at first, and whenever that changes. */
export function useFitReports(nodes: readonly PresetNode[], onChange?: (reports: FitReport[]) => void): void {
  const lastSent = useRef('');
  useFontLoadTick();

  useEffect(() => {
    const reports = nodes.map(fitReportOf);
    const fingerprint = JSON.stringify(reports);
    if (fingerprint === lastSent.current) return;

    lastSent.current = fingerprint;
    onChange?.(reports);
  });
}
