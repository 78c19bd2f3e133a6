import { create } from 'zustand';

/** The video that is being encoded, if any. */
export const useNormalizeProgressStore = create<{ mediaId: string | null; percent: number }>(() => ({
  mediaId: null,
  percent: 0,
}));
