import { CHURCHES, PASSWORD } from '@devcloud/churches';
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import type { App } from '../harness/App';
import { whenServiceLoaded } from './live';
import { openSettings } from './settings';

interface QuickSignIn {
  /** The operator may not edit the library. */
  person?: keyof typeof CHURCHES.grace.people;
  seat?: keyof typeof CHURCHES.grace.seats;
}

/**
 * Has someone of Grace Chapel signed in on this computer, which then opens as it does for them at every start. Only
 * the account's own journeys go the long way.
 */
export async function signInQuickly(
  app: App,
  cloud: DevCloud,
  { person = 'owner', seat = 'hall' }: QuickSignIn = {},
): Promise<Page> {
  const page = app.isRunning ? app.page : await app.launch();
  await whenServiceLoaded(page);
  // Until the sign-in library has found nobody, it would remove the session written here.
  await page
    .getByRole('button', { name: 'Sign in', exact: true })
    .or(page.locator('[data-tour="topbar.seat"]').filter({ hasNotText: 'Signing in' }))
    .waitFor();

  const { teamId, people, seats } = CHURCHES.grace;
  const account = cloud.state.accounts.find(people[person].uid);
  if (!account) throw new Error(`There is no ${person}`);

  const { uid, email, displayName } = account;
  const kept = {
    currentUser: { uid, email, displayName, teamId },
    currentTeam: { id: teamId },
    lastSeatId: seat,
  };
  const session = {
    uid,
    email,
    displayName,
    emailVerified: true,
    isAnonymous: false,
    stsTokenManager: {
      accessToken: cloud.state.accounts.issue('id', account),
      refreshToken: cloud.state.accounts.issue('refresh', account),
      expirationTime: Date.now() + 60 * 60_000,
    },
  };

  await page.evaluate(
    async ({ kept, session }) => {
      // Last of all, since the page writes down what it knows at every change.
      window.addEventListener('pagehide', () =>
        localStorage.setItem('kesrin-auth', JSON.stringify({ state: kept, version: 2 })),
      );

      // Where the sign-in library keeps its session.
      const opening = indexedDB.open('firebaseLocalStorageDb', 1);
      opening.onupgradeneeded = () =>
        opening.result.createObjectStore('firebaseLocalStorage', { keyPath: 'fbase_key' });
      await new Promise((resolve, reject) => {
        opening.onsuccess = resolve;
        opening.onerror = reject;
      });

      const apiKey = window.appAPI.cloudSettings?.firebase?.apiKey;
      const write = opening.result.transaction('firebaseLocalStorage', 'readwrite');
      write
        .objectStore('firebaseLocalStorage')
        .put({ fbase_key: `firebase:authUser:${apiKey}:[DEFAULT]`, value: { ...session, apiKey } });
      await new Promise((resolve, reject) => {
        write.oncomplete = resolve;
        write.onerror = reject;
      });
      opening.result.close();
    },
    { kept, session },
  );

  await page.reload();
  // A cloud that a busy machine answers for too late is asked again after thirty seconds.
  await page.getByRole('banner').getByRole('button', { name: seats[seat] }).waitFor({ timeout: 60_000 });
  return page;
}

/** As a guest does in an open workspace. */
export async function signInInSettings(page: Page, email: string): Promise<void> {
  const settings = await openSettings(page, 'Account');
  await settings.getByLabel('Email').fill(email);
  await settings.getByLabel('Password').fill(PASSWORD);
  await page.keyboard.press('Enter');
}

/** Has slides change without a fade at a seat of Grace Chapel, which overrules what a computer has set. */
export function cutBetweenSlides({ state }: DevCloud, seat: keyof typeof CHURCHES.grace.seats): void {
  state.documents.update(`teams/${CHURCHES.grace.teamId}/seats/${seat}`, {
    transitions: { durationMs: 0, backgroundCrossfadeMs: 0, linked: true },
  });
}
