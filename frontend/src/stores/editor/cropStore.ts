import { create } from 'zustand';

export const CROP_RATIO_IDS = ['free', '1:1', '4:3', '16:9', '9:16'] as const;

export type CropRatio = (typeof CROP_RATIO_IDS)[number];

/** Width over height. */
export const CROP_RATIOS: Partial<Record<CropRatio, number>> = {
  '1:1': 1,
  '4:3': 4 / 3,
  '16:9': 16 / 9,
  '9:16': 9 / 16,
};

export interface CropSession {
  nodeId: string;
  /** The picture's own width over its height. */
  sourceAspect: number;
  ratio: CropRatio;
  /** The session has made its one undo step. */
  hasStep: boolean;
}

export const useCropStore = create<{ session: CropSession | null }>()(() => ({ session: null }));
