/*
 * Answers the page's requests for online Bible versions, verses, searches and passages by asking
 * the online service each time. Failed lookups become ordinary failure replies through answer,
 * rather than errors thrown at the wrapper. The removal policy is applied to the list of versions,
 * and the page can also read that policy or have the files cleaned. Usage tokens are handed on to
 * the reporter.
 */
import type { FumsReporter } from '@backend/services/bible/FumsReporter';
import {
  fetchOnlineText,
  listOnlineBibles,
  listOnlineVerseNumbers,
} from '@backend/services/bible/onlineBibles';
import { type LicensedTextRemovalPolicy, policyCovers } from '@shared/bible/removalPolicy';
import { onlineBibleChannels } from '@shared/bridge/bible';
import type { Result } from '@shared/bridge/contract';
import { errorMessage } from '@shared/utils/errorName';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, MAIN_WINDOW_ONLY } from '../handlerEntry';

/**
 * The part of the text removal service that is needed here: the policy in force, and the cleaning
 * of files it calls for.
 */
interface RemovalOfText {
  getPolicy(): LicensedTextRemovalPolicy;
  cleanFiles(): void;
}

/** Licensed text passes through here on its way to the page, and is kept nowhere. */
export class OnlineBibleHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(
    private readonly reporter: Pick<FumsReporter, 'report'>,
    private readonly removal: RemovalOfText,
  ) {
    super();
  }

  getName(): string {
    return 'OnlineBibleHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { reporter, removal } = this;
    const channels = onlineBibleChannels;

    return [
      this.wrapHandler(channels.getOnlineVersions, () =>
        this.answer(async () => {
          const versions = await listOnlineBibles();
          // The policy is asked for after the list has arrived, so a change made during the wait
          // already counts. A version it covers is left out of the list without any error.
          return { versions: versions.filter(({ code }) => !policyCovers(removal.getPolicy(), code)) };
        }),
      ),
      this.wrapHandler(channels.onlineGetVerse, (_event, request) =>
        this.answer(() => fetchOnlineText('/bible/verse', request)),
      ),
      this.wrapHandler(channels.onlineSearch, (_event, request) =>
        this.answer(() => fetchOnlineText('/bible/search', request)),
      ),
      this.wrapHandler(channels.onlineGetPassage, (_event, request) =>
        this.answer(() => fetchOnlineText('/bible/passage', request)),
      ),
      this.wrapHandler(channels.onlineGetChapterVerses, (_event, request) =>
        this.answer(async () => ({ verseNumbers: await listOnlineVerseNumbers(request) })),
      ),
      this.command(channels.reportFums, (fumsToken) => reporter.report(fumsToken)),

      this.handle(channels.getLicensedTextRemovalPolicy, () => removal.getPolicy()),
      this.command(channels.scrubLicensedText, () => removal.cleanFiles()),
    ];
  }

  /** To be offline or signed out is no fault of the program's, so it is not logged as one. */
  private async answer<Data extends object>(ask: () => Promise<Data>): Promise<Result<Data>> {
    try {
      // The await has to stay inside the try: a promise returned as it is would reject after this
      // method had left the catch behind.
      return this.success(await ask());
    } catch (error) {
      return this.failure(errorMessage(error));
    }
  }
}
