/*
 * Plays whole starts of a computer against a fake cloud that can fall silent, refuse or answer
 * late, and checks what the operator sees, whose account is in use and which seats are claimed.
 * `startComputer` sets up the kept sign-in, the cloud's user and its documents; `follow` then
 * begins to follow the account. After that a test either waits for a state or moves the fake clock
 * through time limits and retries. Tests of a restart hand what the last start left in local
 * storage to the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { KEPT_SIGN_IN, startComputer } from './testing/startComputer';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test('a returning operator sees the workspace at once, and gets the same seat again', async () => {
  const computer = await startComputer({ kept: KEPT_SIGN_IN, signedIn: true });
  // Read before `follow`, so the workspace opens on the kept sign-in alone, without waiting for
  // the cloud.
  expect(computer.layer()).toBe('workspace');

  await computer.follow();
  await vi.waitFor(() => expect(computer.account().authStatus).toBe('ready'));
  expect(computer.cloud.claims).toEqual([
    { teamId: 'grace', seatId: 'hall', deviceName: 'Booth Mac', deviceType: 'desktop', deviceId: 'device' },
  ]);
  expect(computer.toasts()).toEqual(['Reconnected to Main hall']);
  expect(computer.setIdToken).toHaveBeenLastCalledWith('token');
});

// Each row gives the case, what the computer and cloud hold, and the layer that opens. A kept
// sign-in outweighs `needsFirstSignIn`, as the third row shows. In the last row there is no kept
// seat to choose between the several, so the operator is asked.
test.each([
  ['nobody has ever signed in', { needsFirstSignIn: true }, 'sign-in'],
  ['a guest has used it before', {}, 'workspace'],
  ['the sign-in was left behind elsewhere', { kept: KEPT_SIGN_IN, needsFirstSignIn: true }, 'workspace'],
  [
    'the first account to sign in has no church',
    { needsFirstSignIn: true, signedIn: true, documents: { 'users/sam': { role: 'operator' } } },
    'sign-in',
  ],
  [
    'the church has several seats, and it had none of them',
    { signedIn: true, documents: { 'teams/grace/seats/youth': { name: 'Youth room' } } },
    'seat',
  ],
] as const)('opens what fits a computer where %s', async (_case, computer, layer) => {
  const { follow, account, layer: shown } = await startComputer(computer);
  await follow();
  await vi.waitFor(() => expect(account().isCheckingAuth).toBe(false));
  expect(shown()).toBe(layer);
});

test('a computer opens as a guest, and says why, once its user has been put out of the church', async () => {
  // The user's document names no church, as in the table above, but here a sign-in was kept. That
  // makes the difference between a guest's workspace and the sign-in page.
  const { follow, account, layer, toasts } = await startComputer({
    kept: KEPT_SIGN_IN,
    signedIn: true,
    needsFirstSignIn: true,
    documents: { 'users/sam': { role: 'operator' } },
  });
  await follow();
  await vi.waitFor(() => expect(account().isCheckingAuth).toBe(false));
  expect([layer(), account().currentUser]).toEqual(['workspace', null]);
  expect(toasts()).toEqual(["sam@grace.example isn't a member of a church"]);
});

test('a cloud that never answers leaves the workspace open, and signs the same user in once it does', async () => {
  const { cloud, follow, account, layer, letShowRun } = await startComputer({
    kept: KEPT_SIGN_IN,
    signedIn: true,
  });
  cloud.isSilent = true;
  await follow();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([account().authStatus, account().currentUser, layer()]).toEqual(['guest', null, 'workspace']);

  // The show is running when the cloud comes back, so this also shows that a late sign-in does not
  // wait for its end.
  letShowRun(true);
  cloud.isSilent = false;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(account()).toMatchObject({ authStatus: 'ready', selectedSeat: { id: 'hall' } });
});

// None of these is an answer about the seat: two are web pages, one of them with status 200, and
// the last never settles. Taking one for a refusal would put the seat question in front of an
// operator who has done nothing wrong.
test.each<[string, () => Response | Promise<Response>]>([
  ['an error', () => new Response('', { status: 503 })],
  ['a web page', () => new Response('<h1>Blocked</h1>', { status: 403 })],
  ['another web page', () => new Response('<!doctype html><h1>Welcome to our Wi-Fi</h1>')],
  ['a lost connection', () => Promise.reject(new TypeError('Failed to fetch'))],
  ['silence', () => new Promise(() => {})],
])('a claim that ends in %s asks nobody anything, and is made again', async (_name, failure) => {
  // Also where nobody has signed in before.
  for (const kept of [KEPT_SIGN_IN, undefined]) {
    const { cloud, follow, account, layer } = await startComputer({ kept, signedIn: true });
    // The working answer is kept, to be put back once the failure has been seen.
    const { claimAnswer } = cloud;
    cloud.claimAnswer = failure;
    await follow();
    // Long enough for the silent claim to be given up as well, which no response would ever end.
    await vi.advanceTimersByTimeAsync(25_000);
    expect(cloud.claims).not.toEqual([]);
    expect([account().authStatus, layer()]).toEqual(['guest', 'workspace']);

    cloud.claimAnswer = claimAnswer;
    // Nothing calls `follow` again: the retry has to come by itself within this time.
    await vi.advanceTimersByTimeAsync(45_000);
    expect(account().authStatus).toBe('ready');
  }
});

test('a real refusal of the claim still leads to the question', async () => {
  const { cloud, follow, layer } = await startComputer({ kept: KEPT_SIGN_IN, signedIn: true });
  // Unlike the failures above, this one carries JSON with a code, so it counts as an answer and
  // the operator has to choose.
  cloud.claimAnswer = () => Response.json({ detail: { code: 'NO_SUCH_SEAT' } }, { status: 404 });
  await follow();
  await vi.waitFor(() => expect(layer()).toBe('seat'));
});

test('never takes a seat from another computer unasked', async () => {
  const { cloud, follow, account, layer } = await startComputer({ kept: KEPT_SIGN_IN, signedIn: true });
  cloud.claimAnswer = () =>
    Response.json({ code: 'SEAT_TAKEN', currentDevice: { deviceName: 'Laptop' } }, { status: 409 });
  await follow();
  await vi.waitFor(() => expect(layer()).toBe('seat'));
  // Checks that the field is absent, not merely false, in every claim that was made.
  expect(cloud.claims.every((claim) => !('force' in claim))).toBe(true);
  expect(account().selectedSeat).toBeNull();
});

test('a copy of another computer asks which one it is, however often it starts, and keeps the seat chosen for it', async () => {
  // The kept seat belongs to the device `original`, while this computer claims as `device`; that
  // mismatch marks it as a copy.
  let kept: object = { ...KEPT_SIGN_IN, lastSeatDeviceId: 'original' };
  const start = async () => {
    const computer = await startComputer({ kept, signedIn: true });
    await computer.follow();
    await vi.waitFor(() => expect(computer.account().isCheckingAuth).toBe(false));
    // What this start has saved becomes the next one's kept sign-in, as after a real restart.
    kept = JSON.parse(localStorage.getItem('kesrin-auth') ?? '').state;
    return computer;
  };

  // The first start must not settle the matter by saving this computer's own id beside the old
  // seat; the second has to ask again, without having claimed anything.
  await start();
  const { layer, cloud, account } = await start();
  expect([layer(), cloud.claims, account().lastSeatId]).toEqual(['seat', [], null]);

  // The cloud could not be reached with the answer.
  const { putOffSeat } = await import('./putOffSeat');
  await putOffSeat({ id: 'hall', name: 'Main hall', isDefault: true });
  kept = JSON.parse(localStorage.getItem('kesrin-auth') ?? '').state;
  // Twice, because the first of these starts saves the state anew and the seat has to survive that
  // too.
  for (const _start of [1, 2]) expect((await start()).account().selectedSeat?.id).toBe('hall');
});

test('a sign-out without a network ends within seconds, as a guest, and takes back the token', async () => {
  const { cloud, follow, account, setIdToken, signOut, sam } = await startComputer({
    kept: KEPT_SIGN_IN,
    signedIn: true,
  });
  await follow();
  await vi.waitFor(() => expect(account().authStatus).toBe('ready'));

  // The cloud, the network and the user's token all stop answering, so the sign-out can end only
  // by giving up on them.
  cloud.isSilent = true;
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.spyOn(sam, 'getIdToken').mockReturnValue(new Promise(() => {}));
  // Not awaited, since the clock has to move before its time limits can run out.
  void signOut();
  await vi.advanceTimersByTimeAsync(5000);

  expect(account()).toMatchObject({
    authStatus: 'guest',
    currentUser: null,
    firebaseUser: null,
    lastSeatId: null,
  });
  // The token set at the sign-in must not stay behind, even though nothing could be reached.
  expect(setIdToken).toHaveBeenLastCalledWith(null);
});

test('what the cloud asks of the next account is no longer the answer to a sign-out', async () => {
  const { follow, account, signOut, report, sam } = await startComputer({
    kept: KEPT_SIGN_IN,
    signedIn: true,
  });
  await follow();
  await vi.waitFor(() => expect(account().authStatus).toBe('ready'));

  await signOut();
  expect(account().hasSignedOut).toBe(true);
  // Plays the cloud reporting a user again after the sign-out. The flag has to fall with that
  // sign-in, or it would still describe the account before.
  report(sam);
  await vi.waitFor(() => expect(account().authStatus).toBe('ready'));
  expect(account().hasSignedOut).toBe(false);
});

test('a seat that is granted during a sign-out is given back', async () => {
  const { cloud, follow, account, signOut } = await startComputer({ kept: KEPT_SIGN_IN, signedIn: true });
  // Held open so that the sign-out falls between the claim and its grant.
  const granted = Promise.withResolvers<Response>();
  cloud.claimAnswer = () => granted.promise;
  await follow();
  await vi.waitFor(() => expect(cloud.claims).toHaveLength(1));

  await signOut();
  granted.resolve(Response.json({ connectionId: 'late' }));
  // The late connection has to be released, or the seat would stay taken by a computer where
  // nobody is signed in.
  await vi.waitFor(() => expect(cloud.released).toEqual(['late']));
  expect(account()).toMatchObject({ authStatus: 'guest', selectedSeat: null });
});

test("a guest's songs name the church's licence while the cloud is away, also after a restart, but not after a sign-out", async () => {
  const licenseNumber = async () => {
    const { churchCcliLicenseNumber } = await import('@/stores/account/accountStore');
    return churchCcliLicenseNumber();
  };
  let kept: object = { ...KEPT_SIGN_IN, currentTeam: { id: 'grace', ccliLicenseNumber: '4711' } };

  // The second start gets what a guest's session saved, so the licence has to survive being
  // written out without a signed-in user.
  for (const _start of [1, 2]) {
    const computer = await startComputer({ kept, signedIn: true });
    computer.cloud.isSilent = true;
    await computer.follow();
    await vi.advanceTimersByTimeAsync(60_000);
    expect([computer.account().authStatus, await licenseNumber()]).toEqual(['guest', '4711']);
    kept = JSON.parse(localStorage.getItem('kesrin-auth') ?? '').state;
  }

  // Starts from the same saved state, so it is the sign-out that removes the number.
  const { signOut } = await startComputer({ kept });
  await signOut();
  expect(await licenseNumber()).toBeUndefined();
});

test('a session ended from elsewhere is left once nothing is on the screens', async () => {
  const { follow, account, report, toasts, letShowRun } = await startComputer({
    kept: KEPT_SIGN_IN,
    signedIn: true,
  });
  await follow();
  await vi.waitFor(() => expect(account().authStatus).toBe('ready'));

  // A minute with the session ended changes nothing while the show runs; leaving then would
  // disturb the service.
  letShowRun(true);
  report(null);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(account().authStatus).toBe('ready');

  letShowRun(false);
  // No second report is made: the ended session is remembered and acted on within these 6 seconds.
  await vi.advanceTimersByTimeAsync(6000);
  expect(account().authStatus).toBe('guest');
  expect(toasts()).toContain("You've been signed out. Please sign in again.");
});

// The last column lists the churches synced once the operator has agreed. With a kept sign-in
// `grace` was synced before the question, so `hope` joins it; otherwise `hope` stands alone.
test.each([
  ['an account that has moved there', KEPT_SIGN_IN, ['grace', 'hope']],
  ['somebody of that church who signs in', undefined, ['hope']],
])('works for another church only once the operator has said so, with %s', async (_case, kept, churches) => {
  const { follow, layer, account, syncedChurches, joinChurch, cloud } = await startComputer({
    kept,
    signedIn: true,
    documents: {
      'users/sam': { teamId: 'hope', role: 'operator' },
      'teams/hope': { name: 'Hope' },
      'teams/hope/seats/studio': { name: 'Studio' },
    },
  });
  await follow();
  await vi.waitFor(() => expect(layer()).toBe('church'));
  // While the question is open, the account has no church, no seat is claimed and nothing of the
  // new church is synced.
  expect([account().currentTeam, cloud.claims]).toEqual([null, []]);
  expect(syncedChurches()).not.toContain('hope');

  await joinChurch();
  expect([layer(), syncedChurches()]).toEqual(['seat', churches]);
});
