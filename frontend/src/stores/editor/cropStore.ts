import { create } from 'zustand';

/** Width over height. */
export const CROP_RATIOS = { free: undefined, '1:1': 1, '4:3': 4 / 3, '16:9': 16 / 9, '9:16': 9 / 16 };

export type CropRatio = keyof typeof CROP_RATIOS;

export interface CropSession {
  nodeId: string;
  /** The picture's own width over its height. */
  sourceAspect: number;
  ratio: CropRatio;
  /** The session has made its one undo step. */
  hasStep: boolean;
}

export const useCropStore = create<{ session: CropSession | null }>()(() => ({ session: null }));
