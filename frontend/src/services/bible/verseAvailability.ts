import { getTranslation, useBibleStore } from '@/stores/bible/bibleStore';

interface VerseOrigin {
  kind?: string;
  version?: string;
  source?: string;
}

/** True only when a verse's translation is known to be missing. While the catalogue is unknown, it is not. */
export function isVerseTranslationUnavailable({ kind, version, source }: VerseOrigin): boolean {
  if (kind !== 'verse' || !version || source === 'online') return false;
  return useBibleStore.getState().localStatus === 'ready' && !getTranslation(version);
}

/** True when the verse has no text of its own and the only place to get it is out of reach. */
export function needsNetworkWhileOffline(
  { kind, source, text }: VerseOrigin & { text?: string },
  isOnline: boolean,
): boolean {
  return !isOnline && kind === 'verse' && source === 'online' && !text?.trim();
}
