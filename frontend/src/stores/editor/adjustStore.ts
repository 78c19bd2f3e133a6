import type { AdjustValues } from '@shared/media/adjust/adjustValues';
import { create } from 'zustand';

/** The colour adjustment being tried on one picture or video. The design changes only when it ends. */
export interface AdjustSession {
  nodeId: string;
  /** The node's layout, which the operator may leave while the edit is being saved. */
  layout: string;
  kind: 'image' | 'video';
  /** The unadjusted library media, also when the node shows an edited copy. */
  originalSrc: string;
  values: AdjustValues;
  status: 'editing' | 'saving' | 'error';
  /** How far the save has come, from 0 to 1; null until it reports. */
  progress: number | null;
  showOriginal: boolean;
}

export const useAdjustStore = create<{ session: AdjustSession | null }>()(() => ({ session: null }));
