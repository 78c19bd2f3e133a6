/*
 * Gathers the material for social posts, namely speech, verses, past sessions and timelines, and
 * forwards writing requests to the post writer. Reads go through a common wrapper that turns an
 * exception into a logged, coded failure. Library timelines and single past timelines have their
 * own handling, because their failures mean something more specific. Finally every entry gets a
 * refusal code for invalid arguments, so the page can act on codes throughout.
 */
import type { PastSessionIndex } from '@backend/services/sundayPosts/PastSessionIndex';
import type { readPastTimeline } from '@backend/services/sundayPosts/pastTimelines';
import {
  designSocialPosts,
  designSocialWrapped,
  rewriteSocialPost,
} from '@backend/services/sundayPosts/postWriter';
import { createLogger } from '@backend/utils/logger';
import {
  type LibraryTimelineRow,
  type LoggedVerse,
  type PastServiceSources,
  type ServiceSpeech,
  type ServiceSpeechRequest,
  sundayPostsChannels,
} from '@shared/bridge/sundayPosts';
import { errorFields } from '@shared/utils/errorName';
import { BaseHandler } from '../BaseHandler';
import { type HandlerEntry, InvalidArgumentsError, MAIN_WINDOW_ONLY } from '../handlerEntry';

/**
 * The sources that this handler reads from, named as narrowly as it uses them. A test or the setup
 * code can pass plain functions.
 */
interface PostMaterial {
  readServiceSpeech(request: ServiceSpeechRequest): Promise<ServiceSpeech>;
  readVerseDetections(fromMs: number, toMs: number): Promise<LoggedVerse[]>;
  pastSessions: Pick<PastSessionIndex, 'list'>;
  listLibraryTimelines(): LibraryTimelineRow[];
  readPastTimeline(timelineId: string): ReturnType<typeof readPastTimeline>;
}

const log = createLogger('SundayPostsHandler');

/** What posts are made from. Words of a sermon cross to the page here and nowhere else, and none reaches a log line. */
export class SundayPostsHandler extends BaseHandler {
  protected override readonly options = MAIN_WINDOW_ONLY;

  constructor(private readonly material: PostMaterial) {
    super();
  }

  getName(): string {
    return 'SundayPostsHandler';
  }

  getHandlers(): HandlerEntry[] {
    const { material } = this;
    const channels = sundayPostsChannels;

    // The three design channels return the post writer's reply unchanged. The reads build their
    // reply here, and past service sources combine two reads: if the sessions fail, the whole
    // reply fails, but if the timelines fail, the sessions still arrive.
    return [
      this.wrapHandler(channels.readServiceSpeech, (_event, request) =>
        this.reply(channels.readServiceSpeech.name, () => material.readServiceSpeech(request)),
      ),
      this.wrapHandler(channels.readPastServiceSources, () =>
        this.reply(channels.readPastServiceSources.name, async () => ({
          sessions: (await material.pastSessions.list()).sessions,
          ...this.libraryTimelines(),
        })),
      ),
      this.wrapHandler(channels.readPastTimeline, async (_event, timelineId) => {
        // An exception is logged and becomes null, which the return below reports as 'unreadable'.
        // A timeline that was refused without an exception keeps its own code.
        const past = await material.readPastTimeline(timelineId).catch((error: unknown) => {
          log.warn('Past timeline read failed', errorFields(error));
          return null;
        });
        return past?.ok ? this.success(past.timeline) : codedFailure(past?.code ?? 'unreadable');
      }),
      this.wrapHandler(channels.readPastVerseDetections, (_event, { fromMs, toMs }) =>
        this.reply(channels.readPastVerseDetections.name, async () => ({
          verses: await material.readVerseDetections(fromMs, toMs),
        })),
      ),
      this.wrapHandler(channels.designSocialPosts, (_event, request) => designSocialPosts(request)),
      this.wrapHandler(channels.rewriteSocialPost, (_event, request) => rewriteSocialPost(request)),
      this.wrapHandler(channels.designSocialWrapped, (_event, request) => designSocialWrapped(request)),
    ].map(withRefusalCode);
  }

  /**
   * Failure is part of the data here: an empty list with timelinesUnavailable set differs from an
   * empty list alone, which means that there are no timelines.
   */
  private libraryTimelines(): Pick<PastServiceSources, 'timelines' | 'timelinesUnavailable'> {
    try {
      return { timelines: this.material.listLibraryTimelines() };
    } catch (error) {
      log.warn('Past library timelines unreadable', errorFields(error));
      return { timelines: [], timelinesUnavailable: true };
    }
  }

  /** The page acts on a code. The message of a failed read would name a path, and with it the user. */
  private async reply<Data extends object>(channel: string, read: () => Promise<Data>) {
    try {
      // The await must stay inside the try. If the promise were returned unawaited, its rejection
      // would pass by the catch below.
      return this.success(await read());
    } catch (error) {
      // The channel name is logged because all reads share this one message.
      log.warn('Post material could not be read', { channel, ...errorFields(error) });
      return codedFailure('read_failed');
    }
  }
}

/**
 * Takes the entry's own onFailure out, so that the replacement can still call it for errors that
 * are not about arguments.
 */
function withRefusalCode({ onFailure, ...entry }: HandlerEntry): HandlerEntry {
  // What is no id of a timeline names none.
  const refusal =
    entry.channel === sundayPostsChannels.readPastTimeline.name ? 'not_found' : 'invalid_request';
  return {
    ...entry,
    // Invalid arguments get the refusal code and keep their message. A malformed timeline id thus
    // answers 'not_found', and a malformed speech request 'invalid_request'. Other errors go to
    // the earlier onFailure, and 'read_failed' stands in when there is none or it returns nothing.
    onFailure: (error) =>
      error instanceof InvalidArgumentsError
        ? codedFailure(refusal, error.message)
        : (onFailure?.(error) ?? codedFailure('read_failed')),
  };
}

/**
 * Without a message the code serves as the error text too, so codedFailure('read_failed') carries
 * 'read_failed' in both fields.
 */
function codedFailure(code: string, error = code) {
  return { ok: false as const, success: false as const, error, code };
}
