import { BUILT_IN_REMOTE_CONFIG, type RemoteConfig } from '@cloud/remoteConfig';
import { errorCode, errorName } from '@shared/utils/errorName';
import { z } from 'zod';
import { readJsonFileSync } from '../../utils/files/readJsonFile';
import { writeFileAtomic } from '../../utils/files/writeFileAtomic';
import { createLogger } from '../../utils/logger';
import type { ConfigSource } from './configSource';
import { openSignedConfig } from './openSignedConfig';

type Listener = (config: RemoteConfig) => void;

const SUPPORTED_SCHEMA = 1;
const POLL_INTERVAL_MS = 30 * 60_000;

/** `signed` is the answer as it came, so that its signature can be checked again. */
const cacheSchema = z.object({ signed: z.unknown(), etag: z.string().nullable() });

const log = createLogger('RemoteConfigService');

/** Holds the newest configuration that the publisher has signed. Whatever fails leaves the last good one in force. */
export class RemoteConfigService {
  readonly #listeners = new Set<Listener>();
  #config = BUILT_IN_REMOTE_CONFIG;
  #etag: string | null = null;
  #pollTimer: NodeJS.Timeout | undefined;

  /** Without a source the built-in configuration stands, and nothing is asked. */
  constructor(
    private readonly source: ConfigSource | null,
    private readonly cacheFile: string,
  ) {}

  /** Takes up the copy on this computer, and goes on to ask for newer ones in the background. */
  start(): void {
    const { source } = this;
    if (!source) return;

    this.#loadFromDisk(source);
    void this.#fetch(source);
    this.#pollTimer = setInterval(() => void this.#fetch(source), POLL_INTERVAL_MS).unref();
  }

  stop(): void {
    clearInterval(this.#pollTimer);
  }

  get(): RemoteConfig {
    return this.#config;
  }

  /** Calls `listener` with each newer configuration. */
  onChange(listener: Listener): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  #loadFromDisk({ publicKey }: ConfigSource): void {
    const cached = readJsonFileSync(this.cacheFile, cacheSchema);
    const config = cached && openSignedConfig(cached.signed, publicKey);
    if (!config) return;

    this.#config = config;
    this.#etag = cached.etag;
  }

  async #fetch({ client, path, publicKey }: ConfigSource): Promise<void> {
    const headers = this.#etag ? { 'If-None-Match': this.#etag } : undefined;
    const result = await client.get(path, { skipAuth: true, headers });
    if (!result.ok) return;

    const config = openSignedConfig(result.data, publicKey);
    if (config?.schemaVersion !== SUPPORTED_SCHEMA || !this.#isNewer(config)) return;

    const etag = result.headers.get('ETag');
    this.#config = config;
    this.#etag = etag;
    this.#notifyChanged();

    // Should this fail, the next start fetches it again.
    await writeFileAtomic(this.cacheFile, JSON.stringify({ signed: result.data, etag })).catch(() => {});
  }

  /** An old configuration keeps its valid signature, so without this anyone could bring it back. */
  #isNewer({ generatedAt }: RemoteConfig): boolean {
    return Date.parse(generatedAt) > Date.parse(this.#config.generatedAt);
  }

  #notifyChanged(): void {
    for (const listener of this.#listeners) {
      try {
        listener(this.#config);
      } catch (error) {
        const code = errorCode(error);
        log.warn('Remote config change listener threw', {
          code: code === 'unknown' ? errorName(error) : code,
        });
      }
    }
  }
}
