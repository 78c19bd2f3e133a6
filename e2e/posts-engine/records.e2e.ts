/*
 * Checks what the program keeps of a service and what it gives back of its speech. Two tests
 * present slides, end the program by quitting or killing it, and then read the stored records from
 * disk; the third writes a transcript and asks for it through the page.
 */
import { join } from 'node:path';
import { at, speech, verse, writeSession } from '@backend/services/sessionTranscripts/testing/writeSession';
import { expect, test } from '../harness/test';
import { fillLibrary, songOf } from '../support/browser';
import { storedRecords } from '../support/posts';
import { presentPsalmAndSong } from './sampleSunday';

test('a service leaves one record, of its titles and references but of no word that it showed', async ({
  app,
}) => {
  await presentPsalmAndSong(await app.launch());
  // The record is expected to be closed by quitting, so it is read only afterwards.
  await app.quit();

  const records = storedRecords(app);
  expect(records).toMatchObject([{ status: 'finalized', endReason: 'app-quit', teamId: null }]);
  const [record] = records;
  expect(record?.snapshot?.items).toContainEqual(
    expect.objectContaining({ kind: 'song', title: 'Amazing Grace' }),
  );
  expect(record?.aired).toContainEqual(
    expect.objectContaining({ kind: 'verse', ref: 'Psalm 121:1-2', version: 'KJV' }),
  );
  expect(record?.checkRunKeys?.length).toBeGreaterThan(20);
  // The whole record is searched as text, so a lyric or verse would be found in any field.
  expect(JSON.stringify(records)).not.toMatch(/lift up|mine eyes|how sweet|the sound/i);
});

test('a service that was killed and gone on with is still one record, of two sittings', async ({ app }) => {
  await presentPsalmAndSong(await app.launch());
  // The slides must be on disk before the kill, or there would be no first sitting to go on from.
  await expect.poll(() => storedRecords(app)[0]?.aired.length).toBeGreaterThan(1);
  await app.kill();

  await presentPsalmAndSong(await app.launch());
  await app.quit();

  // Arrays must match in length here, so this means exactly one record and exactly two sittings.
  expect(storedRecords(app)).toMatchObject([{ status: 'finalized', sittings: [{}, {}] }]);
});

test('a sermon is read back without the song before it and the verse within it', async ({ app, page }) => {
  const transcripts = join(app.dataFolder, 'session-transcripts');
  writeSession(transcripts, 0, [
    speech(60, 'Amazing grace how sweet the sound that saved a wretch like me.'),
    speech(600, 'Hope holds when nothing else does.'),
    verse(1000, 'Psalm 121:1'),
    speech(1005, 'I will lift up mine eyes unto the hills.'),
    speech(1200, 'So lift up your eyes.'),
  ]);
  await fillLibrary(page, [songOf('Amazing Grace', 'Amazing grace\nhow sweet the sound')]);

  // No screen times are passed, so the slides shown cannot account for what is cut.
  const reply = await page.evaluate(
    (times) => window.aiAPI.readServiceSpeech({ ...times, screenSpans: [] }),
    { fromMs: at(0), toMs: at(3600) },
  );

  // The two are the song line at 60 and the psalm's words at 1005, just after the verse mark. The
  // sentence at 1200 only resembles the psalm and is not counted.
  expect(reply).toMatchObject({ ok: true, cutChunks: 2 });
  expect(JSON.stringify(reply)).not.toMatch(/sweet the sound|mine eyes/);
});
