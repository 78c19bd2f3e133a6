import type { OutputRole } from '@shared/frames/outputRole';
import type { ScaleMode } from '@shared/frames/scaleMode';
import { createContext, use } from 'react';
import type { LayerSync } from '@/services/outputs/surface/LayerSync';
import type { SurfaceKind } from '@/utils/playback/videoSurface';

/** A place where a role's frames are drawn: an output window, or a screen of the live preview. */
export interface Surface {
  kind: SurfaceKind;
  role: OutputRole;
  /** Names this surface's own copies of videos. */
  groupId: string;
  width: number;
  height: number;
  scaleMode?: ScaleMode;
  videoMode: 'live' | 'thumbnail';
  /** Whether its videos may be heard: it owns the sound, and the operator has not muted it. */
  hasSound: boolean;
  layerSync: LayerSync;
}

export const SurfaceContext = createContext<Surface | null>(null);

export function useSurface(): Surface {
  const surface = use(SurfaceContext);
  if (!surface) throw new Error('useSurface must be used within an OutputSurface');
  return surface;
}

/** Neither a preview nor the stage monitor may hold up what the congregation sees. */
export function joinsBarrier({ kind, role }: Surface): boolean {
  return kind === 'output' && role !== 'CONFIDENCE';
}
