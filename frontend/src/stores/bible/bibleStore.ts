import { getCapabilities, type TranslationCapabilities } from '@shared/bible/capabilities';
import { type BibleVersion, type OnlineBibleVersion, sameTranslationCode } from '@shared/bible/translation';
import { orThrow } from '@shared/bridge/contract';
import type { TranslationSource } from '@shared/timeline/slide';
import { create } from 'zustand';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('BibleStore');

export interface Translation extends BibleVersion {
  source: TranslationSource;
  capabilities: TranslationCapabilities;
  /** Of an online translation. */
  providerId?: string;
}

type CatalogStatus = 'idle' | 'ready' | 'error';

interface BibleCatalog {
  /** Those on this computer come first. */
  translations: Translation[];
  localStatus: CatalogStatus;
  /** "ready" also where there is no service of online Bibles, and so none of them. */
  onlineStatus: CatalogStatus;
  isCatalogLoading: boolean;
  /** When the catalogue was last read successfully. */
  lastRefreshAt: number | null;
  fetchVersions(): Promise<void>;
  fetchOnlineVersions(): Promise<void>;
  /** For whoever has signed out. */
  forgetOnlineVersions(): void;
}

/** The catalogue of translations. Which of them is selected is kept in the unified store. */
export const useBibleStore = create<BibleCatalog>()((set, get) => {
  const translationsOf = (source: TranslationSource) =>
    get().translations.filter((translation) => translation.source === source);

  /** A translation that is on this computer needs no internet. */
  function listed(local: Translation[], online: Translation[]): Translation[] {
    const isLocal = ({ code }: Translation) => local.some((own) => sameTranslationCode(own.code, code));
    return [...local, ...online.filter((translation) => !isLocal(translation))];
  }

  return {
    translations: [],
    localStatus: 'idle',
    onlineStatus: 'idle',
    isCatalogLoading: false,
    lastRefreshAt: null,

    async fetchVersions() {
      try {
        const { versions } = await orThrow(window.appAPI.bible.getVersions());
        const local = versions.map((version) => toTranslation(version, 'local'));
        set({ translations: listed(local, translationsOf('online')), localStatus: 'ready' });
      } catch (error) {
        logger.error('The installed Bibles could not be listed', error);
        set({ localStatus: 'error' });
      }
    },

    async fetchOnlineVersions() {
      try {
        const { versions } = await orThrow(window.appAPI.bible.getOnlineVersions());
        const online = versions.map((version) => toTranslation(version, 'online'));
        set({ translations: listed(translationsOf('local'), online), onlineStatus: 'ready' });
      } catch {
        // Those that were listed are still worth showing: the network may be back before they are needed.
        set({ onlineStatus: 'error' });
      }
    },

    forgetOnlineVersions: () => set({ translations: translationsOf('local'), onlineStatus: 'idle' }),
  };
});

function toTranslation(version: BibleVersion | OnlineBibleVersion, source: TranslationSource): Translation {
  return { ...version, source, capabilities: getCapabilities(version.code, source) };
}

export function getTranslation(code: string | undefined): Translation | undefined {
  return useBibleStore
    .getState()
    .translations.find((translation) => sameTranslationCode(translation.code, code));
}
