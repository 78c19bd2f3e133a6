import { type LegalAcceptance, legalAcceptanceSchema } from '@shared/bridge/account';
import { errorFields } from '@shared/utils/errorName';
import { z } from 'zod';
import { createLogger } from '../../utils/logger';
import type { SettingsStore } from '../../utils/store';

const STORE_KEY = 'pendingLegalAcceptances';
/** Far above the few documents there are, so that a faulty caller cannot grow the settings file. */
const MAX_PENDING = 20;
/** Refusals that may end: the sign-in, the endpoint or the service's load can change. */
const PASSING_REFUSALS = [401, 404, 408, 429];

const log = createLogger('legalAcceptanceSync');

const pendingSchema = legalAcceptanceSchema.extend({ appVersion: z.string().nullable() });
export type PendingLegalAcceptance = z.infer<typeof pendingSchema>;

interface LegalAcceptanceQueueOptions {
  store: SettingsStore;
  appVersion: string;
  isSignedIn(): boolean;
  /** Answers with the HTTP status, if the service was reached at all. */
  deliver(acceptance: PendingLegalAcceptance): Promise<{ ok: boolean; status?: number }>;
}

const isSameDocument = (a: LegalAcceptance, b: LegalAcceptance) => a.doc === b.doc && a.version === b.version;

/** Adds an acceptance to what is waiting. Of two for one version of a document, the earlier holds. */
export function withAcceptance(
  pending: PendingLegalAcceptance[],
  added: PendingLegalAcceptance,
): PendingLegalAcceptance[] {
  if (!pending.some((waiting) => isSameDocument(waiting, added))) {
    return [...pending, added].slice(-MAX_PENDING);
  }
  return pending.map((waiting) =>
    isSameDocument(waiting, added) && added.acceptedAt < waiting.acceptedAt ? added : waiting,
  );
}

/** Whether the service refused this very record, so that sending it again could only be refused again. */
function isRefusedForGood(status = 0): boolean {
  return status >= 400 && status < 500 && !PASSING_REFUSALS.includes(status);
}

/**
 * Copies what the operator has agreed to into their account. The page's own record alone decides whether they may
 * go on, so nothing waits for this: a record stays in the settings file until an account has taken it.
 */
export class LegalAcceptanceQueue {
  #lastPass = Promise.resolve();

  constructor(private readonly options: LegalAcceptanceQueueOptions) {}

  record(acceptance: LegalAcceptance): void {
    this.#write(withAcceptance(this.#read(), { ...acceptance, appVersion: this.options.appVersion }));
    void this.flush();
  }

  /** Sends what is waiting. Each call gets a pass of its own, since a running one may not know the newest record. */
  flush(): Promise<void> {
    this.#lastPass = this.#lastPass
      .then(() => this.#sendAll())
      .catch((error) => log.warn('Legal acceptance flush failed; records stay queued', errorFields(error)));
    return this.#lastPass;
  }

  async #sendAll(): Promise<void> {
    for (const acceptance of this.#read()) {
      if (!this.options.isSignedIn()) return;
      if (!(await this.#isDone(acceptance))) continue;

      // Read again: the page may have added a record meanwhile.
      this.#write(
        this.#read().filter(
          (waiting) => !isSameDocument(waiting, acceptance) || waiting.acceptedAt !== acceptance.acceptedAt,
        ),
      );
    }
  }

  /** Whether the record need not be kept: it was taken, or never will be. */
  async #isDone(acceptance: PendingLegalAcceptance): Promise<boolean> {
    const { doc, version } = acceptance;
    const { ok, status } = await this.options.deliver(acceptance);
    if (ok) {
      log.debug('Legal acceptance mirrored', { doc, version });
      return true;
    }

    const isRefused = isRefusedForGood(status);
    log.warn(
      isRefused
        ? 'Legal acceptance rejected; dropping from queue'
        : 'Legal acceptance not mirrored yet; staying queued',
      { doc, version, status },
    );
    return isRefused;
  }

  #read(): PendingLegalAcceptance[] {
    const stored = this.options.store.get(STORE_KEY);
    return Array.isArray(stored) ? stored.flatMap((entry) => pendingSchema.safeParse(entry).data ?? []) : [];
  }

  #write(pending: PendingLegalAcceptance[]): void {
    this.options.store.set(STORE_KEY, pending);
  }
}
