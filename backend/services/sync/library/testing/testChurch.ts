/*
 * Sets up a test cloud for vitest tests and adds computers that sync with it. `startTestChurch`
 * signs in the owner and returns handles on the cloud along with `signIn` and `addComputer`;
 * `sync` then drives the computers, and `letTimePass` moves the date. Signing in is not tied to
 * one computer, so it changes the person for all of them at once.
 */
import { setTokenProvider } from '@backend/services/cloud/tokenSource';
import { tempFolder } from '@backend/testing/tempFolder';
import { setAppPaths } from '@backend/utils/appPaths';
import { CHURCHES } from '@devcloud/churches';
import { startTestCloud } from '@devcloud/testing/startTestCloud';
import { onTestFinished, vi } from 'vitest';
import { onAuthTokenChanged } from '../../status/syncAuthLatch';
import { clientWithoutRetries } from '../../testing/clientWithoutRetries';
import { createSyncTransport } from '../../transport/SyncTransport';
import { TestComputer } from './TestComputer';

const { grace, hope } = CHURCHES;
/**
 * The guest comes from the other church, while the computers keep Grace's team id.
 */
const PEOPLE = { owner: grace.people.owner, operator: grace.people.operator, guest: hope.people.owner };

/** The stand-in, and computers of Grace Chapel that reach it over real sockets. */
export async function startTestChurch() {
  const folder = tempFolder();
  setAppPaths({ appRoot: folder, userData: folder, isPackaged: false });
  const { cloud, line } = await startTestCloud();
  const { faults, services, requests, state } = cloud;

  function signIn(person: keyof typeof PEOPLE): void {
    const account = state.accounts.find(PEOPLE[person].uid);
    const token = account ? state.accounts.issue('id', account) : '';
    setTokenProvider(async () => token);
    // Told only after the new provider is in place, so whoever reacts by asking for a token gets
    // this one.
    onAuthTokenChanged(token, () => {});
  }

  /** It waits for its first `sync`. */
  async function addComputer(name = 'Booth', queueCap?: number): Promise<TestComputer> {
    const transport = createSyncTransport(clientWithoutRetries(line.address));
    const computer = await TestComputer.start({
      name,
      folder: tempFolder(),
      transport,
      teamId: '',
      queueCap,
    });
    computer.scope.teamId = grace.teamId;
    onTestFinished(() => computer.quit());
    return computer;
  }

  signIn('owner');
  return {
    faults,
    requests,
    rules: services.sync.rules,
    libraryOf: (teamId: string = grace.teamId) => services.sync.libraryOf(teamId),
    signIn,
    addComputer,
  };
}

/** One after another, as each would by itself. */
export async function sync(...computers: TestComputer[]): Promise<void> {
  // Waits for one before the next: after `sync(a, b)`, b can have a's changes, but a needs another
  // turn for b's.
  for (const computer of computers) {
    computer.engine.syncScope();
    await computer.engine.whenIdle();
    await computer.engine.syncNow();
  }
}

/** Long enough for whatever failed to be tried again. */
export function letTimePass(): void {
  // Only `Date` is faked, so timers and sockets go on in real time.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 });
  onTestFinished(() => void vi.useRealTimers());
}
