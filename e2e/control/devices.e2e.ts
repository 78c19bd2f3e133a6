/*
 * Drives the running app from outside, through the control link and through a simulated MIDI port,
 * and checks what reaches the output, the store and the settings pages. Link tests pair a client
 * first and reuse its id and token to prove themselves on later connections. MIDI tests plug in
 * the port before they open the settings, then play raw messages and read back the notes the app
 * sent. Waits hang on visible text, frames or store values, since the app handles both kinds of
 * input in its own time.
 */
import type { Page } from '@playwright/test';
import type { SongData } from '@shared/song/song';
import type { App } from '../harness/App';
import { LAPTOP, PROJECTOR } from '../harness/displays';
import { expect, test } from '../harness/test';
import { openTab, pressOnCard, songOf } from '../support/browser';
import { openOutputs, shownLayer } from '../support/live';
import { lyricSlide, saveSongPreset, setService, skipSampleService } from '../support/liveService';
import { closeSettings, expectSoundScreen } from '../support/settings';
import { chooseFromMenu, itemHeader, launchEmpty } from '../support/timeline';
import { type Frame, LinkClient } from './LinkClient';
import { askForCode, linkSwitch, openAdvancedPage, pairedClient, shownPort } from './linkPage';
import { DEVICE_NAME, play, plugInMidiDevice, takeNotesSent } from './midiDevice';

const NEXT = { kind: 'navigate', direction: 'next' };
const LINES = ['One', 'Two', 'Three', 'Four', 'Five', 'Six'];

/**
 * A note-on message for channel 1. For some notes the velocity carries a number: `note(19, 12)`
 * asks for slide 12.
 */
const note = (number: number, velocity = 100) => [0x90, number, velocity];
/**
 * Makes one controller message per value, so `pedal(127, 0)` is a press followed by a release,
 * ready to be spread into `play`.
 */
const pedal = (...values: number[]) => values.map((value) => [0xb0, 64, value]);

async function openService(app: App): Promise<Page> {
  const [output] = await openOutputs(app, ['MAIN']);
  await setService(
    app.page,
    LINES.map((line) => lyricSlide(line, 'plain')),
  );
  return output;
}

async function launchWithProjector(app: App): Promise<Page> {
  skipSampleService(app);
  const page = await app.launch({ displays: [LAPTOP, PROJECTOR] });

  await saveSongPreset(page, 'plain', { fill: '#14213D' });
  return page;
}

/**
 * Reads the live slide from the store instead of an output window, so it also works in tests that
 * open no output. Gives undefined while nothing is live.
 */
function liveText(page: Page): Promise<string | undefined> {
  return page.evaluate(() => {
    const { timeline, live } = __unifiedStore();
    return timeline.slides.get(live.current?.id ?? '')?.content;
  });
}

async function checkBothThemes(app: App, name: string): Promise<void> {
  for (const theme of ['light', 'dark'] as const) {
    await app.page.evaluate((mode) => __unifiedStore().theme.setTheme(mode), theme);
    await expectSoundScreen(app.page, name);
    await app.screenshot(`control-${name}-${theme}`);
  }
}

test('a device is paired by its code, proves itself after a restart, and is removed', async ({ app }) => {
  skipSampleService(app);
  const { client, clientId, token } = await pairedClient(await app.launch());

  const page = await app.relaunch();
  expect(await client.next('bye')).toMatchObject({ reason: 'appQuitting' });

  const dialog = await openAdvancedPage(page, 'Stream Deck');
  const port = await shownPort(dialog);
  // The restart ended the first connection, so this one has a new nonce and needs a new proof,
  // made from the same stored token.
  const back = await LinkClient.connect(port);
  back.send({ type: 'auth', clientId, proof: back.proofOf(token) });
  await back.next('authOk');
  await expect(dialog.getByText('Connected now')).toBeVisible();

  const eavesdropper = await LinkClient.connect(port);
  // The id and token are right, but the proof answers the nonce of the connection named `back`. It
  // has to fail here, or a proof overheard once could be replayed.
  eavesdropper.send({ type: 'auth', clientId, proof: back.proofOf(token) });
  expect(await eavesdropper.next('authFailed')).toMatchObject({ reason: 'badProof' });

  const code = await askForCode(dialog);
  const guesser = await LinkClient.connect(port);
  // Four wrong guesses are answered with `badCode`. The fifth gets `tooManyTries`, and the link
  // then closes the socket with 1008, the WebSocket code for a policy violation.
  for (const reason of [...Array(4).fill('badCode'), 'tooManyTries']) {
    // Keeps the guess wrong even if the code drawn happens to be 000000.
    guesser.send({ type: 'pair', code: code === '000000' ? '000001' : '000000' });
    expect(await guesser.next('authFailed')).toMatchObject({ reason });
  }
  expect(await guesser.closed).toBe(1008);
  await checkBothThemes(app, 'link');

  await dialog.getByRole('button', { name: 'Remove Booth deck' }).click();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  expect(await back.next('bye')).toMatchObject({ reason: 'removed' });
  await expect(dialog.getByText('No devices paired yet.')).toBeVisible();

  await dialog.getByRole('button', { name: 'Back to General' }).click();
  await expect(dialog.getByRole('button', { name: 'Set up Stream Deck' })).toBeFocused();
  // Once the page is left, no pairing code may remain open. The status is polled because it can
  // settle a moment after the button takes focus.
  await expect
    .poll(() => page.evaluate(() => window.appAPI.controlLink.getStatus()))
    .toMatchObject({ pairingCode: null });
});

test('a command moves the output and the state, and is refused while the page reloads', async ({ app }) => {
  const page = await launchWithProjector(app);
  const output = await openService(app);
  const paired = await pairedClient(page);

  expect(await paired.client.run(NEXT)).toEqual({ kind: 'done' });
  await expect(shownLayer(output)).toContainText('One');
  // State frames from before the slide went live may still be unread, so the test passes over
  // those without `live`.
  expect(await paired.client.next('state', (state: Frame) => Boolean(state.live))).toMatchObject({
    live: { itemNumber: 1, itemTitle: 'Amazing Grace', section: 'Verse 1', slideNumber: 1, slideCount: 6 },
    sections: ['Verse 1'],
  });
  // The service has six slides, so 99 is out of range. The command is understood but changes
  // nothing, which is a different answer from `notReady`.
  expect(await paired.client.run({ kind: 'goToSlide', number: 99 })).toEqual({
    kind: 'nothingToDo',
    reason: 'slideOutOfRange',
  });

  // The show does not change meanwhile, so only a forced snapshot can make the restarted link ready.
  const dialog = await openAdvancedPage(page, 'Stream Deck');
  await linkSwitch(dialog).click();
  expect(await paired.client.next('bye')).toMatchObject({ reason: 'turnedOff' });
  await linkSwitch(dialog).click();

  const client = await LinkClient.connect(await shownPort(dialog));
  client.send({ type: 'auth', clientId: paired.clientId, proof: client.proofOf(paired.token) });
  await client.whenReady();
  // A `ready: false` frame left from before would satisfy the next wait at once, before the reload
  // had begun.
  client.forgetUnread();

  // Not awaited yet: the command below has to arrive while the page is away, and that moment is
  // gone once the reload has finished.
  const reloading = page.reload();
  await client.whenReady(false);
  expect(await client.run(NEXT)).toEqual({ kind: 'notReady' });
  await reloading;
  await client.whenReady();
  expect(await client.run({ kind: 'clearAll' })).toEqual({ kind: 'done' });
});

test('a ready-made note and a learned pedal advance the slide, also after a restart', async ({ app }) => {
  const page = await launchWithProjector(app);
  // This reloads the page, so it comes before the output is opened and the service is set.
  await plugInMidiDevice(page);
  const output = await openService(app);

  const dialog = await openAdvancedPage(page, 'External control');
  await dialog.getByRole('switch', { name: 'Use MIDI' }).click();
  await expect(dialog.getByText(`Connected to ${DEVICE_NAME}.`)).toBeVisible();
  await dialog.getByRole('radio', { name: /ProPresenter/ }).check();

  await play(page, note(12));
  await expect(shownLayer(output)).toContainText('One');
  await expect(dialog.getByText('Last heard: Next slide, note 12 on channel 1.')).toBeVisible();
  await checkBothThemes(app, 'midi');

  await dialog.getByRole('button', { name: 'Learn Next slide' }).click();
  await expect(dialog.getByText('Press a button on your device…')).toBeVisible();
  await play(page, ...pedal(127, 0));
  await expect(dialog.getByText(`Heard from ${DEVICE_NAME}: controller 64 on channel 1.`)).toBeVisible();
  await app.screenshot('control-learn');
  await dialog.getByRole('button', { name: 'Save' }).click();

  // Actions run in order, so once the last message is reported every press before it has been served.
  await play(page, ...pedal(0, 127, 100, 127, 10, 70), note(19, 12));
  await expect(dialog.getByText("Slide 12 isn't in this song.")).toBeVisible();
  await expect(shownLayer(output)).toContainText('Three');

  // The simulated port lives in the page and has to be supplied again, but MIDI is not switched on
  // or taught again. The pedal can only work from what was saved.
  await plugInMidiDevice(await app.relaunch({ displays: [LAPTOP, PROJECTOR] }));
  await setService(app.page, [lyricSlide('Again', 'plain')]);
  await play(app.page, ...pedal(127));
  await expect.poll(() => liveText(app.page)).toBe('Again');
});

test('lighting follows sections and songs, ignores its own echo, and lets a song override', async ({
  app,
}) => {
  // Leaves the first lyric slide as the verse and turns the later ones into one chorus, so each
  // song has a section change and also a step inside a section.
  const withChorus = (song: SongData): SongData => ({
    ...song,
    slides: song.slides.map((slide, index) =>
      index > 0 ? { ...slide, section: 'chorus', sectionNumber: undefined } : slide,
    ),
  });
  const songs = ['First hymn', 'Second hymn'].map((title) =>
    withChorus(songOf(title, 'Verse line', 'Chorus line', 'Chorus end')),
  );
  // The notes expected from the lighting setup as it comes; the test types in none of them there.
  const [VERSE, CHORUS, SONG_START, SONG_END] = [60, 61, 63, 64];

  const page = await launchEmpty(app, songs);
  await plugInMidiDevice(page);
  await openTab(page, 'Songs');
  for (const { title } of songs) await pressOnCard(page, title, 'Add');

  const dialog = await openAdvancedPage(page, 'External control');
  await dialog.getByRole('switch', { name: 'Use MIDI' }).click();
  await dialog.getByRole('radio', { name: /ProPresenter/ }).check();
  await dialog.getByRole('button', { name: 'Send notes to lighting' }).click();
  await dialog.getByRole('button', { name: 'Pick a port for lighting notes' }).click();
  await page.getByRole('menu', { name: 'Lighting port' }).getByText(DEVICE_NAME).click();

  // The chorus's note is made a button too: an echo that got through would advance the slide.
  await dialog.getByRole('button', { name: 'Add your own' }).click();
  await dialog.getByRole('button', { name: 'Type it in instead' }).click();
  await dialog.getByRole('textbox', { name: 'Number' }).fill(String(CHORUS));
  await app.screenshot('control-type');
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog.getByText('Note 61 also moves slides (Next slide). Pick another note.')).toBeVisible();
  await dialog.getByRole('button', { name: 'Test A song ends' }).click();
  await expect(dialog.getByText(`Sent to ${DEVICE_NAME}.`)).toBeVisible();
  // Reading the notes also empties the list, so this test note can't turn up in the checks further
  // down.
  expect(await takeNotesSent(page)).toEqual([SONG_END]);
  await app.screenshot('control-lighting');
  await closeSettings(page);

  await chooseFromMenu(itemHeader(page, 'Second hymn'), 'MIDI for this song…');
  const songDialog = page.getByRole('dialog', { name: 'MIDI for Second hymn' });
  // Only the number of presses matters. The first adds a rule for Verse 1 and the second one for
  // Chorus.
  for (const _section of ['Verse 1', 'Chorus'])
    await songDialog.getByRole('button', { name: 'Add a rule' }).click();
  await songDialog
    .getByRole('listitem', { name: 'Rule for Chorus' })
    .getByRole('textbox', { name: 'Note' })
    .fill('100');
  // With its rule gone, the verse of this song has to fall back to the general note 60, while the
  // chorus keeps its own 100.
  await songDialog.getByRole('button', { name: 'Remove the rule for Verse 1' }).click();
  await checkBothThemes(app, 'song');
  await songDialog.getByRole('button', { name: 'Save' }).click();

  // Picks the item with note 18 and the slide with note 19, both by velocity. The notes are taken
  // only once the slide is live. Lyrics begin at slide 2: `show(1, 2, …)` expects "Verse line".
  async function show(item: number, slide: number, text: string): Promise<number[]> {
    await play(page, note(18, item), note(19, slide));
    await expect.poll(() => liveText(page)).toBe(text);
    return takeNotesSent(page);
  }

  expect(await show(1, 2, 'Verse line')).toEqual([SONG_START, VERSE]);
  expect(await show(1, 3, 'Chorus line')).toEqual([CHORUS]);
  // The port returned the chorus note 61, which is also a button for the next slide. Note 120 is
  // played after it, so once 120 is reported the echo has been dealt with, and the slide must not
  // have moved.
  await play(page, note(120));
  await expect((await openAdvancedPage(page, 'External control')).getByText('Heard note 120')).toBeVisible();
  expect(await liveText(page)).toBe('Chorus line');

  // Still the same chorus, so no section begins and no note is due.
  expect(await show(1, 4, 'Chorus end')).toEqual([]);
  // Changing songs ends the first before it starts the second, and the section's note comes last.
  expect(await show(2, 2, 'Verse line')).toEqual([SONG_END, SONG_START, VERSE]);
  expect(await show(2, 3, 'Chorus line')).toEqual([100]);
});
