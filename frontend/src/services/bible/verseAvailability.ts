import { sameTranslationCode } from '@shared/bible/translation';
import { type Translation, useBibleStore } from '@/stores/bible/bibleStore';

interface VerseOrigin {
  kind?: string;
  version?: string;
  source?: string;
  text?: string;
}

/**
 * True only when a verse's translation is known to be missing. While the catalogue is unknown, it is not. Words from a file
 * stay, wherever that is; those of an online translation go when its publisher withdraws it.
 */
export function isVerseTranslationUnavailable({ kind, version, source, text }: VerseOrigin): boolean {
  if (kind !== 'verse' || !version) return false;

  const { translations, localStatus, onlineStatus } = useBibleStore.getState();
  const isWanted = ({ code, providerId }: Translation) =>
    sameTranslationCode(code, version) || providerId === version;
  const isOnline = (translation: Translation) => translation.source === 'online';

  if (source !== 'online') return localStatus === 'ready' && !text?.trim() && !translations.some(isWanted);

  // A service that lists nothing at all is more likely to be broken than to have lost every Bible.
  return onlineStatus === 'ready' && translations.some(isOnline) && !translations.some(isWanted);
}

/** True when the verse has no text of its own and the only place to get it is out of reach. */
export function needsNetworkWhileOffline({ kind, source, text }: VerseOrigin, isOnline: boolean): boolean {
  return !isOnline && kind === 'verse' && source === 'online' && !text?.trim();
}
