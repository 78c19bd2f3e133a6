/*
 * Answers the page's scripture requests from one shared BibleDatabase. The entries unpack the
 * request, call a lookup and put the result in a success record, while an error becomes a failure
 * record through wrapHandler.
 */
import type { BibleDatabase } from '@backend/services/bible/BibleDatabase';
import { bibleChannels } from '@shared/bridge/bible';
import { BaseHandler } from '../BaseHandler';
import type { HandlerEntry } from '../handlerEntry';

export class BibleHandler extends BaseHandler {
  constructor(private readonly bibles: BibleDatabase) {
    super();
  }

  getName(): string {
    return 'BibleHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { bibles } = this;

    // The lookup across translations asks each version in turn and leaves out those without the
    // verse: with three versions, one of them lacking it, two verses come back. The chapter map
    // reads the passage like a range request and then keeps only the verse numbers. A single verse
    // that is not found is still a success, with whatever empty value the lookup gave.
    return [
      this.wrapHandler(bibleChannels.getVersions, () => this.success({ versions: bibles.getVersions() })),

      this.wrapHandler(bibleChannels.search, (_event, { query, limit, version }) =>
        this.success({ verses: bibles.search(query, limit, version) }),
      ),

      this.wrapHandler(bibleChannels.getVerse, (_event, { book, chapter, verse, version }) =>
        this.success({ verse: bibles.lookupVerse(book, chapter, verse, version) }),
      ),

      this.wrapHandler(bibleChannels.getRange, (_event, { version, ...address }) =>
        this.success({ verses: bibles.lookupPassage(address, version) }),
      ),

      this.wrapHandler(bibleChannels.lookupAllTranslations, (_event, { book, chapter, verse }) =>
        this.success({
          verses: bibles
            .getVersions()
            .flatMap(({ code }) => bibles.lookupVerse(book, chapter, verse, code) ?? []),
        }),
      ),

      this.wrapHandler(bibleChannels.getChapterVerseMap, (_event, { version, ...address }) =>
        this.success({ verseNumbers: bibles.lookupPassage(address, version).map(({ verse }) => verse) }),
      ),
    ];
  }
}
