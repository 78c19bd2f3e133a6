/*
 * Checks when a verse counts as lost because its translation is no longer listed.
 */
import { getCapabilities } from '@shared/bible/capabilities';
import type { TranslationSource } from '@shared/timeline/slide';
import { expect, it } from 'vitest';
import { useBibleStore } from '@/stores/bible/bibleStore';
import { isVerseTranslationUnavailable } from './verseAvailability';

const listed = (code: string, source: TranslationSource) => ({
  code,
  name: code,
  source,
  capabilities: getCapabilities(code, source),
});

// Words on the slide save a local verse in OLD but not an online one. An online verse in KJV is
// found although only a local KJV is listed, because the lookup ignores the source. An online list
// that failed or is empty proves nothing, so the answer is false.
it.each([
  ['KJV', 'local', '', 'ready', ['HLT'], false],
  ['OLD', 'local', '', 'ready', ['HLT'], true],
  ['OLD', 'local', 'In the beginning', 'ready', ['HLT'], false],
  ['HLT', 'local', '', 'ready', ['HLT'], false],
  ['HLT', 'online', '', 'ready', ['HLT'], false],
  ['OLD', 'online', 'In the beginning', 'ready', ['HLT'], true],
  ['KJV', 'online', '', 'ready', ['HLT'], false],
  ['OLD', 'online', '', 'error', ['HLT'], false],
  ['OLD', 'online', '', 'ready', [], false],
] as const)(
  'judges %s (%s) with the words "%s" and online Bibles "%s" as %j',
  (version, source, text, onlineStatus, online, expected) => {
    const translations = [listed('KJV', 'local'), ...online.map((code) => listed(code, 'online'))];
    useBibleStore.setState({ translations, localStatus: 'ready', onlineStatus });
    expect(isVerseTranslationUnavailable({ kind: 'verse', version, source, text })).toBe(expected);
  },
);
