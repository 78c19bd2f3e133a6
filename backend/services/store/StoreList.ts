import { readFile } from 'node:fs/promises';
import { orvaneApi } from '@backend/services/cloud/apiClient';
import { checkReply } from '@backend/services/cloud/httpResult';
import { removeQuietly } from '@backend/utils/files/removeQuietly';
import { removeWithRetry } from '@backend/utils/files/renameWithRetry';
import { writeFileAtomic } from '@backend/utils/files/writeFileAtomic';
import { errorFields } from '@shared/utils/errorName';
import type { z } from 'zod';
import { log } from './storeLog';

const REQUEST_TIMEOUT_MS = 10_000;

export interface StoreListAnswer<Entry> {
  entries: Entry[];
  /** The store has sent or confirmed this list just now. Without that, it says nothing of what the store has. */
  isCurrent: boolean;
}

/** A list that the store publishes, with a copy on this computer for when it cannot be asked. */
export class StoreList<Entry> {
  readonly #copyPath: string;
  readonly #tagPath: string;

  constructor(
    private readonly path: string,
    private readonly schema: z.ZodType<Entry[]>,
    /** Of the copy, without an ending. */
    filePath: string,
  ) {
    this.#copyPath = `${filePath}.json`;
    this.#tagPath = `${filePath}-etag.txt`;
  }

  /** Never rejects: whatever fails is answered from the copy. */
  async fetch(): Promise<StoreListAnswer<Entry>> {
    const copy = await this.#readCopy();

    try {
      // Without the copy, "not modified" would be no answer.
      const tag = copy && (await readFile(this.#tagPath, 'utf8').catch(() => ''));
      const reply = await orvaneApi.get(this.path, {
        skipAuth: true,
        retry: false,
        timeoutMs: REQUEST_TIMEOUT_MS,
        headers: tag ? { 'If-None-Match': tag } : undefined,
      });
      if (copy && !reply.ok && reply.status === 304) return { entries: copy, isCurrent: true };

      const answer = checkReply(reply, this.schema);
      if (answer.ok) {
        await this.#keep(answer.data, answer.headers.get('ETag'));
        return { entries: answer.data, isCurrent: true };
      }
      log.warn('Store list could not be fetched', { path: this.path, ...answer.error, message: undefined });
    } catch (error) {
      log.warn('Store list could not be kept', { path: this.path, ...errorFields(error) });
    }
    return { entries: copy ?? [], isCurrent: false };
  }

  /** Has the next question answered in full. */
  async invalidate(): Promise<void> {
    await Promise.all([this.#copyPath, this.#tagPath].map(removeQuietly));
  }

  async #readCopy(): Promise<Entry[] | null> {
    try {
      return this.schema.parse(JSON.parse(await readFile(this.#copyPath, 'utf8')));
    } catch {
      return null;
    }
  }

  /** The tag goes first and comes last, so that it never stands for another list than the copy. */
  async #keep(entries: Entry[], tag: string | null): Promise<void> {
    await removeWithRetry(this.#tagPath);
    await writeFileAtomic(this.#copyPath, JSON.stringify(entries));
    if (tag) await writeFileAtomic(this.#tagPath, tag);
  }
}
