import type { UpdateStatus } from '@shared/types/updateStatus';
import { create } from 'zustand';

interface UpdateStore {
  /** Whether the program updates itself on this computer. */
  isSupported: boolean;
  status: UpdateStatus;
  /** Of the download; null while nobody can tell. */
  secondsLeft: number | null;
}

/** The page's copy of how the program's own update stands. */
export const useUpdateStore = create<UpdateStore>(() => ({
  isSupported: false,
  status: { state: 'idle' },
  secondsLeft: null,
}));
