import { sameTranslationCode } from '@shared/bible/translation';
import { useBibleStore } from '@/stores/bible/bibleStore';

interface VerseOrigin {
  kind?: string;
  version?: string;
  source?: string;
}

/** True only when a verse's translation is known to be missing. While the catalogue is unknown, it is not. */
export function isVerseTranslationUnavailable({ kind, version, source }: VerseOrigin): boolean {
  if (kind !== 'verse' || !version) return false;

  const { translations, localStatus, onlineStatus } = useBibleStore.getState();
  const isOnline = source === 'online';
  if ((isOnline ? onlineStatus : localStatus) !== 'ready') return false;

  // An online translation that has since come to this computer can be read here just as well.
  const candidates = isOnline ? translations : translations.filter((listed) => listed.source === 'local');
  return !candidates.some(
    ({ code, providerId }) => sameTranslationCode(code, version) || providerId === version,
  );
}

/** True when the verse has no text of its own and the only place to get it is out of reach. */
export function needsNetworkWhileOffline(
  { kind, source, text }: VerseOrigin & { text?: string },
  isOnline: boolean,
): boolean {
  return !isOnline && kind === 'verse' && source === 'online' && !text?.trim();
}
