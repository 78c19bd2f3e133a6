import { create } from 'zustand';

interface SongEditorStore {
  isOpen: boolean;
  /** Null for a new song. */
  editingSongId: string | null;
  open(songId: string | null): void;
  close(): void;
}

/** Which library song the lyric editor is open on. */
export const useSongEditorStore = create<SongEditorStore>((set) => ({
  isOpen: false,
  editingSongId: null,
  open: (editingSongId) => set({ isOpen: true, editingSongId }),
  close: () => set({ isOpen: false, editingSongId: null }),
}));
