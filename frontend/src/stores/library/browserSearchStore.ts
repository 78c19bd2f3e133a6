import { create } from 'zustand';

/** The search text of each tab, kept while the operator moves between them. The media slice keeps its own. */
export const useBrowserSearchStore = create(() => ({ bible: '', songs: '', slides: '' }));
