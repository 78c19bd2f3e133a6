import {
  onlineChapterRequestSchema,
  onlinePassageRequestSchema,
  onlineSearchRequestSchema,
  onlineVerseRequestSchema,
} from '@cloud/onlineBibles';
import { z } from 'zod';
import type { LicensedTextRemovalPolicy } from '../bible/removalPolicy';
import type { BibleVerse, BibleVersion, OnlineBibleText, OnlineBibleVersion } from '../bible/translation';
import { invoke, push, type Result } from './contract';

const position = z.int().positive();
const chapter = z.object({ book: z.string(), chapter: position, version: z.string().optional() });
const verse = chapter.extend({ verse: position });
const range = chapter.extend({
  verseStart: position.optional(),
  verseEnd: position.optional(),
  endChapter: position.optional(),
});
const search = z.object({
  query: z.string(),
  version: z.string().optional(),
  limit: position.max(500).default(50),
});

/** The translations stored on this computer. Without a `version`, a call reads the default one. */
export const bibleChannels = {
  getVersions: invoke('bible:getVersions').returns<Result<{ versions: BibleVersion[] }>>(),
  search: invoke('bible:search', search).returns<Result<{ verses: BibleVerse[] }>>(),
  getVerse: invoke('bible:getVerse', verse).returns<Result<{ verse: BibleVerse | null }>>(),
  getRange: invoke('bible:getRange', range).returns<Result<{ verses: BibleVerse[] }>>(),
  lookupAllTranslations: invoke('bible:lookupAllTranslations', verse.omit({ version: true })).returns<
    Result<{ verses: BibleVerse[] }>
  >(),
  getChapterVerseMap: invoke('bible:getChapterVerseMap', chapter).returns<
    Result<{ verseNumbers: number[] }>
  >(),
  onCatalogChanged: push('bible:catalog-changed'),
};

/** The licensed translations of the publishers, which only somebody signed in can read. */
export const onlineBibleChannels = {
  getOnlineVersions: invoke('bible:getOnlineVersions').returns<Result<{ versions: OnlineBibleVersion[] }>>(),
  onlineGetVerse: invoke('bible:onlineGetVerse', onlineVerseRequestSchema).returns<Result<OnlineBibleText>>(),
  onlineSearch: invoke('bible:onlineSearch', onlineSearchRequestSchema).returns<Result<OnlineBibleText>>(),
  onlineGetPassage: invoke('bible:onlineGetPassage', onlinePassageRequestSchema).returns<
    Result<OnlineBibleText>
  >(),
  onlineGetChapterVerses: invoke('bible:onlineGetChapterVerses', onlineChapterRequestSchema).returns<
    Result<{ verseNumbers: number[] }>
  >(),
  /** Licensed text has been shown: its publisher is told, at once or later. */
  reportFums: invoke('bible:reportFums', z.string()).returns<Result>(),

  getLicensedTextRemovalPolicy: invoke(
    'bible:getLicensedTextRemovalPolicy',
  ).returns<LicensedTextRemovalPolicy>(),
  /** Removes what the policy covers from every file. The page has removed it from the open service before. */
  scrubLicensedText: invoke('bible:scrubLicensedText').returns<Result>(),
  onLicensedTextRemoval: push<LicensedTextRemovalPolicy>('bible:licensed-text-removal'),
};
