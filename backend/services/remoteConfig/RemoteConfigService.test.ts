/*
 * Drives RemoteConfigService against a test cloud that signs and serves configurations, from the
 * first fetch through later polls to a restart from the cache file. startPublisher sets up the
 * cloud, the source and one cache file; each launch() shares them, so a later launch sees what an
 * earlier one stored.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { REMOTE_CONFIG_PATH } from '@cloud/remoteConfig';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { beforeEach, expect, it, vi } from 'vitest';
import { tempFolder } from '../../testing/tempFolder';
import { findConfigSource } from './configSource';
import { RemoteConfigService } from './RemoteConfigService';

const POLL_MS = 30 * 60_000;
const ENDPOINT = `GET ${REMOTE_CONFIG_PATH}` as const;
const FLOOR = { minSupportedAppVersion: '2.0.0', generatedAt: '2030-01-01T00:00:00.000Z' };

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  return () => vi.useRealTimers();
});

async function startPublisher() {
  const { cloud, line } = await startTestCloud();
  const { publish, publicKey } = cloud.services.remoteConfig;
  const cacheFile = join(tempFolder(), 'remote-config.json');
  const source = findConfigSource({
    remoteConfigKey: publicKey,
    remoteConfigUrl: `${line.address}${REMOTE_CONFIG_PATH}?channel=stable#x`,
    signInHosts: { providers: [] },
  });

  return {
    cloud,
    publish,
    cacheFile,
    /** A launch of the program, with the floors that it then hears of. */
    launch() {
      const service = new RemoteConfigService(source, cacheFile);
      const floors: string[] = [];
      // Registered first and always throwing: the floors below fill up only if the service keeps
      // one listener's error from the next.
      service.onChange(() => {
        throw new Error('broken');
      });
      service.onChange((config) => floors.push(config.minSupportedAppVersion));
      service.start();
      return { service, floors };
    },
    /** Lets half an hour pass, and waits for the answer to the question that follows. */
    async poll() {
      const before = cloud.requests.length;
      vi.advanceTimersByTime(POLL_MS);
      await vi.waitFor(() => expect(cloud.requests[before]?.status).toBeDefined());
    },
  };
}

it('takes up what is signed and newer, and nothing else', async () => {
  const { cloud, publish, poll, launch, cacheFile } = await startPublisher();
  publish(FLOOR);
  const { service, floors } = launch();
  // The service sets its ETag before it writes the file, so once the file exists the next poll can
  // be answered with 304.
  await vi.waitFor(() => expect(existsSync(cacheFile)).toBe(true));

  await poll();
  expect(cloud.requests.at(-1)).toMatchObject({ status: 304, path: `${REMOTE_CONFIG_PATH}?channel=stable` });

  const later = '2031-01-01T00:00:00.000Z';
  // The signature belongs to FLOOR, so it does not fit the swapped config, although its later date
  // would pass as newer.
  const tampered = { ...publish(FLOOR), config: { schemaVersion: 1, generatedAt: later } };
  const lift = cloud.faults.add(ENDPOINT, { instead: { json: tampered } });
  await poll();
  lift();
  // In turn: the same time, one millisecond earlier, no date at all, and a schema that is not
  // supported. Each carries the floor 0.0.1, which would show up in floors if one were taken.
  for (const changes of [
    { generatedAt: FLOOR.generatedAt },
    { generatedAt: '2029-12-31T23:59:59.999Z' },
    { generatedAt: 'soon' },
    { generatedAt: later, schemaVersion: 2 },
  ]) {
    publish({ minSupportedAppVersion: '0.0.1', ...changes });
    await poll();
  }
  publish({ minSupportedAppVersion: '3.0.0', generatedAt: later });
  await poll();

  await vi.waitFor(() => expect(floors).toEqual(['2.0.0', '3.0.0']));
  expect(service.get().minSupportedAppVersion).toBe('3.0.0');
  service.stop();
});

it('starts from the copy on this computer, unless that was tampered with', async () => {
  const { cloud, publish, launch, cacheFile } = await startPublisher();
  publish(FLOOR);
  // stop() ends the polling only; the first fetch is still under way and writes the cache.
  launch().service.stop();
  await vi.waitFor(() => expect(existsSync(cacheFile) && readFileSync(cacheFile, 'utf8')).toContain('etag'));

  cloud.faults.add(ENDPOINT, { instead: 'silence' });
  const floorAtStart = () => launch().service.get().minSupportedAppVersion;
  expect(floorAtStart()).toBe('2.0.0');

  // The edit breaks the signature, so the start falls back to the built-in 0.0.0 and not to 1.0.0.
  writeFileSync(cacheFile, readFileSync(cacheFile, 'utf8').replace('2.0.0', '1.0.0'));
  expect(floorAtStart()).toBe('0.0.0');
});

it('is off without a key or an address', () => {
  const signInHosts = { providers: [] };
  expect(findConfigSource({ webApiUrl: 'https://api.example', signInHosts })).toBeNull();
  expect(findConfigSource({ remoteConfigKey: 'key', signInHosts })).toBeNull();
});
