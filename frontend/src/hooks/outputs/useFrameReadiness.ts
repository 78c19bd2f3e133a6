import type { OutputFrame } from '@shared/frames/outputFrame';
import type { PresetNode } from '@shared/presets/node';
import { useEffect, useState } from 'react';
import { hasFrameResources, loadFrameResources } from '@/services/outputs/readiness/frameResources';

/** Whether a frame can be drawn in `owner` as it is meant to look. For a component that lives as long as one frame. */
export function useFrameReadiness(
  frame: OutputFrame,
  nodes: readonly PresetNode[],
  owner: Document,
): boolean {
  const [isReady, setIsReady] = useState(() => hasFrameResources(frame, nodes, owner));

  useEffect(() => {
    if (!isReady) loadFrameResources(frame, nodes, owner).then(() => setIsReady(true));
  }, [isReady, frame, nodes, owner]);

  return isReady;
}
