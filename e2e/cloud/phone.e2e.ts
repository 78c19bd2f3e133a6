/*
 * Plays the part of a phone that is paired with the "hall" seat, and checks what passes between it
 * and the desktop app. Scans, captures and MIDI edits are left in the cloud for the app to
 * collect, while the app publishes its service and a MIDI summary for the phone to read. Delivery
 * takes time, so most checks poll with `SOON`. Checks that something did not arrive wait a fixed
 * time first. The later tests cut the network line or sign out, to see which computer's data the
 * phone is left with.
 */
import type { DevCloud } from '@devcloud/DevCloud';
import type { Page } from '@playwright/test';
import { play, plugInMidiDevice } from '../control/midiDevice';
import { expect, test } from '../harness/test';
import { signInQuickly } from '../support/account';
import { openTab } from '../support/browser';
import { skipSampleService } from '../support/liveService';
import { openSettings } from '../support/settings';
import { launchEmpty } from '../support/timeline';
import { addVerse, savedItemCount, serviceTitles } from '../support/workspace';

/**
 * The word "wretch" in the second line is looked for later, to tell whether lyrics have leaked
 * into what the phone gets.
 */
const HYMN = {
  id: 'hymn',
  title: 'Amazing Grace',
  slides: [{ id: 'v1', lines: ['Amazing grace, how sweet the sound', 'That saved a wretch like me'] }],
};

const SHALOM = { id: 'shalom', title: 'Shalom', slides: [{ id: 'v1', lines: ['Shalom, my friends'] }] };

const SOON = { timeout: 60_000 };

/** Has one more of this computer's MIDI buttons go to the next slide. */
function addMidiButton(page: Page, number: number): Promise<void> {
  // The button is appended to the setup as it stands at the time of the call, so buttons added
  // earlier remain. The number is passed as an argument because the function runs in the page.
  return page.evaluate((number) => {
    const { settings } = __unifiedStore();
    const input = {
      match: { type: 'noteOn', number, channel: 'any' },
      action: { kind: 'navigate', direction: 'next' },
    } as const;
    settings.setMidiSetup({ ...settings.midi, inputs: [...settings.midi.inputs, input] });
  }, number);
}

/**
 * As one string, the summary can be searched for a label wherever it sits in the structure.
 */
const shownMidi = (cloud: DevCloud) => JSON.stringify(cloud.services.phone.midi('hall', 'summary'));

const listed = (cloud: DevCloud) => JSON.stringify(cloud.services.phone.liveTimeline('hall', 'items').items);

test('a scanned order of service arrives once, can be undone, and the phone sees what is here', async ({
  app,
  cloud,
}) => {
  await launchEmpty(app, [HYMN, SHALOM]);
  const page = await signInQuickly(app, cloud);
  const { phone } = cloud.services;

  // Five of these seven rows end up in the service. "Amazing Grace - Choir" has to resolve to the
  // library's "Amazing Grace", whereas "Amazing Love" must keep its own title and not be taken for
  // the similar song. Hezekiah is not a book of the Bible, so that row is reported to the operator
  // by name.
  phone.scan('hall', [
    { type: 'song', title: 'Amazing Grace - Choir' },
    { type: 'verse', title: 'John 3:16' },
    { type: 'sermon', title: 'Sermon' },
    // The library lacks this one.
    { type: 'song', title: 'Amazing Love' },
    { type: 'other', title: 'Announcements' },
    { type: 'verse', title: 'Hezekiah 3:16' },
  ]);
  await expect(page.getByText('Added 5 items from mobile')).toBeVisible(SOON);
  await expect(page.getByText("Couldn't add: Hezekiah 3:16.")).toBeVisible();
  await app.screenshot('phone-scan');
  const added = ['Amazing Grace', 'John 3:16', 'Sermon', 'Amazing Love', 'Announcements'];
  expect(await serviceTitles(page)).toEqual(added);
  // An emptied queue means that the scan was acknowledged and has nothing left to deliver a second
  // time.
  await expect.poll(() => phone.waiting('hall', 'timeline')).toBe(0);

  await expect.poll(() => listed(cloud), SOON).toContain('Announcements');
  // The codes are waited for first, since a check for a missing word would also pass before
  // anything had been sent.
  const codes = () => JSON.stringify(phone.liveTimeline('hall', 'codes'));
  await expect.poll(codes, SOON).toContain('wordCodes');
  expect(codes()).not.toContain('wretch');

  // One undo takes back all five items, so the scan counts as a single edit.
  await page.getByRole('button', { name: 'Undo', exact: true }).click();
  expect(await serviceTitles(page)).toEqual([]);
});

test('captured sermon notes become slides in their place, while the operator types other notes', async ({
  app,
  cloud,
}) => {
  await launchEmpty(app, [HYMN]);
  const page = await signInQuickly(app, cloud);
  cloud.services.phone.scan('hall', [
    { type: 'song', title: 'Amazing Grace' },
    { type: 'other', title: 'Announcements' },
  ]);
  await expect(page.getByText('Added 2 items from mobile')).toBeVisible(SOON);

  const tab = await openTab(page, 'Slides');
  await tab.getByRole('button', { name: 'New slides' }).first().click();
  await page.getByRole('menuitem', { name: 'Zariz Avidiz' }).click();
  const notes = page.getByRole('textbox', { name: 'Sermon notes' });
  // The field is left open with unsaved typing, which the arriving capture must not clear or
  // overwrite.
  await notes.fill('My own notes');

  // `before_song` places the new slides by the title of a song in the service, so they come first
  // here and not at the end.
  cloud.services.phone.capture('hall', '# The love of God\nJohn 3:16\n', {
    title: 'God so loved',
    placement: { kind: 'before_song', songTitle: 'Amazing Grace' },
  });
  await expect
    .poll(() => serviceTitles(page), SOON)
    .toEqual(['God so loved', 'Amazing Grace', 'Announcements']);
  await expect(notes).toHaveValue('My own notes');
  await expect.poll(() => cloud.services.phone.waiting('hall', 'captures')).toBe(0);

  await app.quit();
  await app.launch();
  // Three items after a restart show that the capture was saved, and that it was not added again
  // as a fourth.
  await expect.poll(() => serviceTitles(app.page), SOON).toHaveLength(3);
});

test('a MIDI button that is added from the phone is answered once, and moves a slide', async ({
  app,
  cloud,
}) => {
  await launchEmpty(app, [HYMN]);
  const page = await signInQuickly(app, cloud);
  await plugInMidiDevice(page);
  await page.evaluate(() => {
    const { settings } = __unifiedStore();
    settings.setMidiSetup({ ...settings.midi, enabled: true });
  });

  const { phone } = cloud.services;
  // The app publishes its MIDI summary while a phone is watching. The edit below waits until the
  // summary names the computer.
  phone.watchMidi('hall', 'view');
  await expect
    .poll(() => phone.midi('hall', 'summary'), SOON)
    .toMatchObject({ status: expect.stringContaining('Main hall') });

  const match = { type: 'noteOn', number: 36, channel: 'any' };
  // The returned id comes back in `editResult`, which ties the answer to this request and not to
  // another one.
  const id = phone.editMidi('hall', { kind: 'addInput', match, actionId: 'next' });
  await expect
    .poll(() => phone.midi('hall', 'editResult'), SOON)
    .toEqual({ id, ok: true, text: 'Saved on Main hall.' });
  await expect
    .poll(() => phone.midi('hall', 'summary'), SOON)
    .toMatchObject({ buttons: { 0: { label: 'Next slide', message: 'Note 36' } } });

  phone.scan('hall', [
    { type: 'other', title: 'Welcome' },
    { type: 'other', title: 'Announcements' },
  ]);
  await expect(page.getByText('Added 2 items from mobile')).toBeVisible(SOON);
  // In MIDI, 0x90 is a note-on for the first channel, here with note 36 and velocity 100. The
  // button accepts any channel, so it matches. Nothing is live yet, so "next" goes to the first
  // item, Welcome.
  await play(page, [0x90, 36, 100]);
  await expect.poll(() => page.evaluate(() => __unifiedStore().live.current?.title)).toBe('Welcome');

  phone.watchMidi('hall', null);
  // Once the phone stops watching, the summary is withdrawn and not left behind with old values.
  await expect.poll(() => phone.midi('hall', 'summary')).toBeNull();
});

// Both endings share one body. They differ in whether the first computer still runs with its edits
// in memory, or has to load them from disk.
for (const end of ['comes back', 'is killed, and starts again'])
  test(`what a computer has edited behind a dead line never reaches the phone of another that has its seat, when it ${end}`, async ({
    app,
    cloud,
    addComputer,
  }) => {
    skipSampleService(app);
    await addVerse(await signInQuickly(app, cloud), 'John 3:16');
    await expect.poll(() => listed(cloud), SOON).toContain('John 3:16');
    cloud.services.phone.watchMidi('hall', 'view');
    await addMidiButton(app.page, 101);
    await expect.poll(() => shownMidi(cloud), SOON).toContain('Note 101');
    const other = await addComputer();
    skipSampleService(other);
    // The second computer begins at another seat, so the hall still belongs to the first one when
    // the line is cut.
    const page = await signInQuickly(other, cloud, { person: 'operator', seat: 'youth' });

    // The network card is up, but leads nowhere.
    app.line.cut();
    await addVerse(app.page, 'Romans 8:28');
    await addMidiButton(app.page, 102);
    // The edit has to be saved locally before the kill, or the restarted app would have nothing
    // outdated to send.
    await expect.poll(() => savedItemCount(app)).toBe(2);
    await app.page.waitForTimeout(2000);
    if (end !== 'comes back') await app.kill();

    await page.getByRole('button', { name: 'Youth room' }).click();
    await page.getByRole('menu', { name: 'Switch computer' }).getByText('Main hall').click();
    // This takes the hall from a computer that can't be told, as its line is dead.
    await page.getByRole('button', { name: 'Use it here' }).click();
    await expect(page.getByRole('banner').getByRole('button', { name: 'Main hall' })).toBeVisible();
    await addVerse(page, 'Psalm 23:1');
    await expect.poll(() => listed(cloud), SOON).toContain('Psalm 23:1');
    // "Note 10" is part of both "Note 101" and "Note 102", so one check covers the button
    // published before the cut and the one added after it.
    await expect.poll(() => shownMidi(cloud), SOON).not.toContain('Note 10');

    // The line is mended in both cases, so the first computer could reach the cloud again and only
    // the lost seat holds it back.
    app.line.mend();
    if (end === 'comes back')
      await expect(app.page.getByText('Another computer took over')).toBeVisible(SOON);
    else await app.launch();
    // Ten seconds leave room for a late send. The check for Psalm 23:1 comes along so that an
    // empty list can't pass for a correct one.
    await app.page.waitForTimeout(10_000);
    expect(listed(cloud)).toContain('Psalm 23:1');
    expect(listed(cloud)).not.toContain('Romans 8:28');
    expect(shownMidi(cloud)).not.toContain('Note 10');
  });

test('the phone is told anew after an outage, and nothing after a sign-out', async ({ app, cloud }) => {
  skipSampleService(app);
  const page = await signInQuickly(app, cloud);
  await addVerse(page, 'John 3:16');
  await expect.poll(() => listed(cloud), SOON).toContain('John 3:16');
  cloud.services.phone.watchMidi('hall', 'view');
  await expect.poll(() => shownMidi(cloud), SOON).toContain('Main hall');

  app.line.cut();
  await addMidiButton(page, 101);
  await addVerse(page, 'Romans 8:28');
  await page.waitForTimeout(2000);
  // Proves that the cut works. Without it, the arrival after the mend could be an edit that had
  // gone through all along.
  expect(listed(cloud)).not.toContain('Romans 8:28');
  app.line.mend();
  await expect.poll(() => listed(cloud), SOON).toContain('Romans 8:28');
  await expect.poll(() => shownMidi(cloud), SOON).toContain('Note 101');

  const settings = await openSettings(page, 'Account');
  await settings.getByRole('button', { name: 'Sign out' }).click();
  // Signing out takes two presses of a button with this name, and the settings close after the
  // second.
  await settings.getByRole('button', { name: 'Sign out' }).click();
  await expect(settings).toHaveCount(0);
  // These checks don't poll: by the time the settings have closed, the phone's copies must already
  // be gone.
  expect(cloud.services.phone.liveTimeline('hall', 'items')).toEqual({});
  expect(cloud.services.phone.liveTimeline('hall', 'codes')).toEqual({});
  expect(cloud.services.phone.midi('hall', 'summary')).toBeNull();
});
