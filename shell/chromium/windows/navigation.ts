/*
 * Turns the browser's frame and request events into the shell's navigation events, and keeps the
 * address and loading state of one window's top frame. A load started by the program goes straight
 * to Page.navigate and waits for the events that the constructor's handlers emit. A navigation
 * started by the page is marked first, then held at its paused document request until the
 * will-navigate listeners have had their say. The two kinds are told apart by #wasRequestedByPage
 * alone, so each path must set or clear it at the right moment.
 */
import { type Emitter, wasPrevented } from '../../common/Emitter';
import type { WebContentsEvents } from '../../windows';
import type { PageTarget } from '../browser/Browser';
import { unawaited } from '../browser/DevToolsConnection';
import { type PageSource, toBrowserUrl, toProgramUrl } from '../server/addresses';

const SAME_DOCUMENT_TYPES = ['sameDocument', 'historySameDocument'];
const FAILED_ERROR_CODE = -2;

/** Follows one window's top frame and tells its story in the shell's events. */
export class Navigation {
  url = '';
  isLoading = false;
  /** True from the first sign of a navigation until the page has been asked whether it may unload. */
  isLeaving = false;
  readonly #target: PageTarget;
  readonly #pages: PageSource;
  readonly #events: Emitter<WebContentsEvents>;
  #wasRequestedByPage = false;

  constructor(target: PageTarget, pages: PageSource, events: Emitter<WebContentsEvents>) {
    this.#target = target;
    this.#pages = pages;
    this.#events = events;

    this.#followLoading();
    this.#holdPageRequests();
  }

  async load(url: string): Promise<void> {
    const { session } = this.#target;
    const loaded = Promise.withResolvers<void>();
    // This can reject while nothing awaits it, as when the window closes before Page.navigate has
    // answered.
    unawaited(loaded.promise);
    // Subscribed before the command is sent, so that a page that finishes early is not missed.
    const subscriptions = [
      this.#events.once('did-finish-load', loaded.resolve),
      this.#events.once('destroyed', () => loaded.reject(new Error('The window closed while loading'))),
      this.#events.once('render-process-gone', () => loaded.reject(new Error('The page died while loading'))),
    ];

    try {
      // A mark left by an earlier request of the page would put the program's own load to the
      // will-navigate listeners.
      this.#wasRequestedByPage = false;
      const { errorText, loaderId } = await session.send('Page.navigate', {
        url: toBrowserUrl(url, this.#pages),
      });
      if (errorText) {
        this.isLoading = false;
        this.#events.emit('did-fail-load', {
          errorCode: FAILED_ERROR_CODE,
          errorDescription: errorText,
          url,
        });
        throw new Error(errorText);
      }

      // A move within the same document has no loader id and fires no load event, so waiting for
      // one would never end.
      const isNewDocument = loaderId !== undefined;
      if (isNewDocument) await loaded.promise;
    } finally {
      for (const unsubscribe of subscriptions) unsubscribe();
    }
  }

  #followLoading(): void {
    const { session, id } = this.#target;
    // Shared by the two handlers below: the load event does not say which page it belongs to, so
    // the last top-frame navigation decides whether it counts.
    let showsPage = false;

    session.on('Page.frameStartedNavigating', (event) => {
      const url = toProgramUrl(event.url, this.#pages);
      const isSameDocument = SAME_DOCUMENT_TYPES.includes(event.navigationType);
      const isMainFrame = event.frameId === id;
      if (isMainFrame && !isSameDocument) this.isLeaving = true;
      // A page's own request may still be refused, and then nothing has started.
      if (url && !(isMainFrame && this.#wasRequestedByPage)) {
        this.#events.emit('did-start-navigation', { url, isMainFrame, isSameDocument });
      }
    });

    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== id) return;
      // The browser reports the fragment apart from the address, so 'page.html' and '#top' are
      // joined here. For an error page, the address that could not be reached is kept.
      this.url = toProgramUrl(frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? ''), this.#pages);
      this.isLeaving = false;
      this.#wasRequestedByPage = false;
      showsPage = this.url !== '' && !frame.unreachableUrl;
      this.isLoading = showsPage;
      if (showsPage) this.#events.emit('did-navigate', this.url);
    });

    session.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== id) return;
      this.url = toProgramUrl(url, this.#pages);
      this.#events.emit('did-navigate-in-page', this.url);
    });

    session.on('Page.loadEventFired', () => {
      if (!showsPage) return;
      this.isLoading = false;
      // Or the mouse's back button would lead to the empty page that the window opened on.
      unawaited(session.send('Page.resetNavigationHistory'));
      this.#events.emit('did-finish-load');
    });
  }

  #holdPageRequests(): void {
    const { session, id } = this.#target;

    session.on('Page.frameRequestedNavigation', ({ frameId, disposition }) => {
      if (frameId !== id || disposition !== 'currentTab') return;
      this.isLeaving = true;
      // While no page with an address has been shown, the request is not marked and goes on
      // without will-navigate.
      this.#wasRequestedByPage = this.url !== '';
    });

    session.on('Fetch.requestPaused', ({ requestId, frameId, request }) => {
      const needsConsent = frameId === id && this.#wasRequestedByPage;
      if (needsConsent && !this.#mayNavigate(toProgramUrl(request.url, this.#pages))) {
        unawaited(session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }));
      } else {
        unawaited(session.send('Fetch.continueRequest', { requestId }));
      }
    });

    // From here on every document request waits, those of inner frames included, until the handler
    // above continues or fails it.
    unawaited(session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }));
  }

  #mayNavigate(url: string): boolean {
    // Cleared before the listeners run, so one request is asked about once; a further document
    // request, such as a redirect, goes on unasked.
    this.#wasRequestedByPage = false;
    this.isLeaving = false;
    if (wasPrevented((event) => this.#events.emit('will-navigate', event, url))) return false;

    // The handler for frameStartedNavigating held this event back, as the request could still have
    // been refused.
    this.#events.emit('did-start-navigation', { url, isMainFrame: true, isSameDocument: false });
    return true;
  }
}
