import { getCapabilities, type TranslationCapabilities } from '@shared/bible/capabilities';
import { type BibleVersion, sameTranslationCode } from '@shared/bible/translation';
import type { TranslationSource } from '@shared/timeline/slide';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('BibleStore');

export interface Translation extends BibleVersion {
  source: TranslationSource;
  capabilities: TranslationCapabilities;
}

interface BibleCatalog {
  translations: Translation[];
  localStatus: 'idle' | 'ready' | 'error';
  isCatalogLoading: boolean;
  /** When the catalogue was last read successfully. */
  lastRefreshAt: number | null;
  fetchVersions(): Promise<void>;
}

/** The catalogue of translations. Which of them is selected is kept in the unified store. */
export const useBibleStore = create<BibleCatalog>()((set) => ({
  translations: [],
  localStatus: 'idle',
  isCatalogLoading: false,
  lastRefreshAt: null,

  async fetchVersions() {
    try {
      const reply = await window.appAPI.bible.getVersions();
      if (!reply.ok) throw new Error(reply.error);
      set({ translations: reply.versions.map(toLocalTranslation), localStatus: 'ready' });
    } catch (error) {
      logger.error('The installed Bibles could not be listed', error);
      set({ localStatus: 'error' });
    }
  },
}));

function toLocalTranslation(version: BibleVersion): Translation {
  return { ...version, source: 'local', capabilities: getCapabilities(version.code, 'local') };
}

export function getTranslation(code: string | undefined): Translation | undefined {
  return useBibleStore
    .getState()
    .translations.find((translation) => sameTranslationCode(translation.code, code));
}
