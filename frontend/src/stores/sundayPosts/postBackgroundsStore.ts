import { create } from 'zustand';
import type { BackgroundsManifest } from '@/utils/sundayPosts/picture/backgroundsManifest';

/** The background pictures that posts may have, as they were last read. */
export const usePostBackgroundsStore = create<BackgroundsManifest>(() => ({ backgrounds: [] }));
