import type { OutputFrame } from '@shared/frames/outputFrame';
import type { PresetNode } from '@shared/presets/node';
import { useEffect, useState } from 'react';
import { hasFrameResources, loadFrameResources } from '@/presentation/readiness/frameResources';

/** Whether a frame can be drawn as it is meant to look. For a component that lives as long as one frame. */
export function useFrameReadiness(frame: OutputFrame, nodes: readonly PresetNode[]): boolean {
  const [isReady, setIsReady] = useState(() => hasFrameResources(frame, nodes));

  useEffect(() => {
    if (!isReady) loadFrameResources(frame, nodes).then(() => setIsReady(true));
  }, [isReady, frame, nodes]);

  return isReady;
}
