import { sameTranslationCode } from '@shared/bible/translation';
import { bibleTextService, type VerseRecord } from '@/services/bible/bibleTextService';
import { notify } from '@/stores/notifications/notify';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { type DropSlideData, isVerseItem } from '@/utils/timeline/drag/dropSlideData';

const log = createRendererLogger('DropStrategies');

const SINGLE_VERSE = /^.+\s\d+:\d+$/;

export const verseTextOf = ({ text, content }: DropSlideData) => text?.trim() || content?.trim() || '';

/** Changes the data in place. Text of another translation goes, and all that belonged to it. */
export function switchToSelectedTranslation(data: DropSlideData): void {
  const selected = bibleTextService.getTranslation(useUnifiedStore.getState().bible.selectedVersion);
  if (!selected || sameTranslationCode(data.version, selected.code)) return;

  Object.assign(data, {
    text: '',
    content: '',
    version: selected.code,
    versionLabel: selected.code,
    source: selected.source,
  });
  delete data.copyright;
  delete data.fums_token;
  delete data.fetched_at;
}

/** Brings verse data to the selected translation and fetches its text, in place. Other data is left alone. */
export async function prepareVerseDropData(data: DropSlideData): Promise<void> {
  if (!isVerseItem(data)) return;

  switchToSelectedTranslation(data);
  Object.assign(data, await whileWordsCome(data.ref, [data], resolveVerseText(data)));
}

/** Says at once that a press or a drop was heard, when its words come over the internet. */
export async function whileWordsCome<Result>(
  reference: string | undefined,
  verses: readonly DropSlideData[],
  words: Promise<Result>,
): Promise<Result> {
  const version = useUnifiedStore.getState().bible.selectedVersion;
  const comeFromAfar =
    bibleTextService.getTranslation(version)?.source === 'online' &&
    verses.some((verse) => !verseTextOf(verse) || !sameTranslationCode(verse.version, version));
  if (!comeFromAfar) return words;

  const notice = notify.loading(`Getting the words of ${reference}…`, { critical: true });
  return words.finally(() => notify.dismiss(notice));
}

/** Fetches the text of a single verse that has none. The data comes back as it is when that fails. */
export async function resolveVerseText(data: DropSlideData): Promise<DropSlideData> {
  const reference = data.ref?.trim() ?? '';
  if (verseTextOf(data) || !SINGLE_VERSE.test(reference)) return data;

  const result = await bibleTextService.fetchVerse(reference, { translation: data.version });
  if (result.ok) return withFetchedVerse(data, result.verse);

  const { kind, cause } = result.error;
  if (kind === 'translation-not-available') log.warn(`No translation provider for "${data.version}"`);
  if (kind === 'network-error') log.error(`Could not fetch ${reference}`, cause);
  return data;
}

/** A copyright or token that the data came with holds only while the translation is still the same. */
export function withFetchedVerse(data: DropSlideData, verse: VerseRecord): DropSlideData {
  const { code, source } = verse.translation;
  const own: DropSlideData = sameTranslationCode(data.version, code) ? data : {};

  return {
    ...data,
    text: verse.text,
    content: verse.text,
    source,
    version: own.version ?? code,
    versionLabel: own.versionLabel ?? own.version ?? code,
    copyright: verse.copyright?.text ?? own.copyright,
    fums_token: verse.fumsToken ?? own.fums_token,
    fetched_at: verse.fetchedAt,
  };
}
