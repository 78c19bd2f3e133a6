import { z } from 'zod';

// The licensed Bibles, which the smart-features service fetches from their publishers. Each call is a `POST` by
// somebody who is signed in.

const count = z.int().positive();
const text = z.string().min(1);
const ofBible = z.object({ bibleId: text });

/** Whoever shows licensed text tells its publisher so. No field may be longer. */
const MAX_USAGE_FIELD_LENGTH = 512;
export const MAX_USAGE_BATCH = 50;

/** `/bible/versions`, whose request is empty. */
export const onlineVersionsSchema = z.object({
  versions: z.array(z.object({ id: text, code: text, name: text, copyright: z.string() })),
});

/** `/bible/verse` */
export const onlineVerseRequestSchema = ofBible.extend({ book: text, chapter: count, verse: count });

/** `/bible/passage` */
export const onlinePassageRequestSchema = ofBible.extend({
  book: text,
  startChapter: count,
  startVerse: count,
  endChapter: count,
  endVerse: count,
  /** The oldest copy that will do. */
  maxAgeMs: z.int().nonnegative().optional(),
});

/** `/bible/search` */
export const onlineSearchRequestSchema = ofBible.extend({ q: text, limit: count.max(500) });

/** Of a verse, a passage and a search. */
export const onlineTextSchema = ofBible.extend({
  verses: z.array(z.object({ book: text, chapter: count, verse: count, text: z.string() })),
  /** Reports each showing of these verses. */
  fumsToken: z.string().optional(),
  /** When the publisher was asked for them, in epoch milliseconds. */
  fetchedAt: z.number().optional(),
});

/** `/bible/chapter-verses` */
export const onlineChapterRequestSchema = ofBible.extend({ book: text, chapter: count });
export const onlineChapterVersesSchema = z.object({ verseNumbers: z.array(count) });

const usageField = z.string().min(1).max(MAX_USAGE_FIELD_LENGTH);

/** One showing: the token of the text, the computer, and the program's run. */
export const usageEventSchema = z.object({ t: usageField, dId: usageField, sId: usageField });

/** `/bible/fums` */
export const usageReportSchema = z.object({ events: z.array(usageEventSchema).min(1).max(MAX_USAGE_BATCH) });
