/*
 * Answers the Bible routes from one licensed translation. Requests that name a Bible pass through
 * readOfBible, which asks for the account before it reads the body and refuses any other Bible id.
 * An answer that carries verse text also carries a new usage token, and a usage report later hands
 * such tokens back. The tokens given out and the showings reported live in this closure, so a new
 * start begins with none.
 */
import {
  onlineChapterRequestSchema,
  onlinePassageRequestSchema,
  onlineSearchRequestSchema,
  onlineVerseRequestSchema,
  usageReportSchema,
} from '@cloud/onlineBibles';
import type { RemoteConfig } from '@cloud/remoteConfig';
import type { z } from 'zod';
import { Refusal } from '../frame/answers';
import type { CloudRequest } from '../frame/CloudRequest';
import type { ServiceFrame } from '../frame/ServiceFrame';
import { findVerses, LICENSED_BIBLE, versesOfChapter } from './licensedBible';

/** One publisher, with one translation. */
export function startOnlineBibles(
  cloud: ServiceFrame,
  { publish }: { publish(changes: Partial<RemoteConfig>): unknown },
) {
  const issuedTokens = new Set<string>();
  /** The token of each showing that was reported, in the order in which they came. */
  const showings: string[] = [];

  function answer(verses: ReturnType<typeof versesOfChapter>) {
    // The size of the set is the counter: the first answer gets usage-1, the next usage-2. This
    // holds because tokens are not taken out again, not even once they were reported.
    const fumsToken = `usage-${issuedTokens.size + 1}`;
    issuedTokens.add(fumsToken);
    return { json: { bibleId: LICENSED_BIBLE.id, verses, fumsToken, fetchedAt: cloud.state.now() } };
  }

  cloud.route('POST /bible/versions', (request) => {
    request.account();
    return { json: { versions: [LICENSED_BIBLE] } };
  });

  cloud.route('POST /bible/verse', (request) => {
    const { book, chapter, verse } = readOfBible(request, onlineVerseRequestSchema);
    return answer(versesOfChapter(book, chapter).filter((found) => found.verse === verse));
  });

  cloud.route('POST /bible/passage', (request) => {
    const asked = readOfBible(request, onlinePassageRequestSchema);
    const { book, startChapter, startVerse, endChapter, endVerse } = asked;
    // Chapters 2 to 4 give a length of 3 and the list 2, 3, 4. An end before the start gives a
    // negative length, which Array.from takes as zero, so the answer has no verses.
    const chapters = Array.from(
      { length: endChapter - startChapter + 1 },
      (_, index) => startChapter + index,
    );

    // Each verse limit counts only in its own chapter. From 1:30 to 2:3, verse 1:31 stays because
    // 31 is past 30 and chapter 1 comes before 2, while 2:4 falls to the second filter.
    return answer(
      chapters
        .flatMap((chapter) => versesOfChapter(book, chapter))
        .filter(({ chapter, verse }) => chapter > startChapter || verse >= startVerse)
        .filter(({ chapter, verse }) => chapter < endChapter || verse <= endVerse),
    );
  });

  cloud.route('POST /bible/search', (request) => {
    const { q, limit } = readOfBible(request, onlineSearchRequestSchema);
    return answer(findVerses(q, limit));
  });

  cloud.route('POST /bible/chapter-verses', (request) => {
    const { book, chapter } = readOfBible(request, onlineChapterRequestSchema);
    return { json: { verseNumbers: versesOfChapter(book, chapter).map(({ verse }) => verse) } };
  });

  cloud.route('POST /bible/fums', (request) => {
    request.account();
    const tokens = request.read(usageReportSchema).events.map(({ t }) => t);
    // A report is taken whole or not at all: this check stands before the push, so one unknown
    // token leaves the showings as they were.
    if (!tokens.every((token) => issuedTokens.has(token))) throw new Refusal(422, 'UNKNOWN_TOKEN');
    showings.push(...tokens);
    return {};
  });

  cloud.props.push({
    name: 'The Bible publisher',
    about: `Owns the ${LICENSED_BIBLE.name} (${LICENSED_BIBLE.code}), and hears how often it is shown.`,
    status: () => `Shown ${showings.length} times`,
    actions: () => ({
      'End the licence': () =>
        publish({ licensedTextRemoval: { all: false, translations: [LICENSED_BIBLE.code] } }),
    }),
  });

  return { showings };
}

function readOfBible<Asked extends { bibleId: string }>(
  request: CloudRequest,
  schema: z.ZodType<Asked>,
): Asked {
  request.account();
  const asked = request.read(schema);
  if (asked.bibleId !== LICENSED_BIBLE.id) throw new Refusal(404, 'UNKNOWN_BIBLE');
  return asked;
}
