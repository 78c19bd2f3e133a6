/*
 * Drives folder sync between test computers and one test church, and checks that their folder
 * lists end up as they should. Each case edits folders on a computer, runs sync passes in the
 * order the computers are passed, then compares names, placements or notices. That order matters:
 * a computer's change reaches another only if the other has a pass after the push.
 */
import { beforeEach, expect, it } from 'vitest';
import type { TestComputer } from '../testing/TestComputer';
import { startTestChurch, sync } from '../testing/testChurch';

const PUSH = 'POST /api/sync/library/folders';

let church: Awaited<ReturnType<typeof startTestChurch>>;

beforeEach(async () => {
  church = await startTestChurch();
});

/**
 * Sorted, so that folder order doesn't matter. A name that two folders share is listed twice.
 */
const namesOn = (computer: TestComputer) =>
  computer.folders
    .getState()
    .folders.map(({ name }) => name)
    .sort();
const namesInCloud = () =>
  church
    .libraryOf()
    .folders()
    .folders.map(({ name }) => name)
    .sort();

it('makes folders of one name one folder, and carries edits both ways', async () => {
  const [first, second] = [await church.addComputer(), await church.addComputer()];
  const { folderId } = first.folders.createFolder('Easter', null);
  const own = second.folders.createFolder(' easter', null);
  second.folders.moveMedia(['m:1'], own.folderId);
  // The first pass uploads Easter, the second lets the other computer take over that folder's id
  // and send its placement of m:1, and the third brings the placement back.
  await sync(first, second, first);
  expect([namesOn(first), namesOn(second)]).toEqual([['Easter'], ['Easter']]);
  expect(first.folders.getState().placements.get('m:1')).toBe(folderId);

  // While sync is off on the one, and the manifest unchanged for the other.
  second.engine.stop();
  second.folders.renameFolder(folderId, 'Holy Week');
  first.folders.createFolder('Advent', null);
  // Both edits differ from the same agreed list in different folders, so the three-way merge keeps
  // both.
  await sync(first, second, first);
  expect(namesOn(first)).toEqual(['Advent', 'Holy Week']);
  expect(namesOn(second)).toEqual(namesOn(first));
});

it('makes one folder also of two that were made while the computers could not meet, once they have names', async () => {
  const [first, second] = [await church.addComputer(), await church.addComputer()];
  first.folders.createFolder('Easter', null);
  await sync(first, second);

  const { folderId } = first.folders.createFolder('Christmas', null);
  const own = second.folders.createFolder('Christmas', null);
  second.folders.moveMedia(['m:1'], own.folderId);
  for (const computer of [first, second]) computer.folders.createFolder('New folder', null);
  // Both computers already have an agreed list here, so the two Christmas folders are matched
  // during a later merge, while the two called New folder stay apart.
  await sync(first, second, first);

  const names = ['Christmas', 'Easter', 'New folder', 'New folder'];
  expect([namesOn(first), namesOn(second), namesInCloud()]).toEqual([names, names, names]);
  expect(first.folders.getState().placements.get('m:1')).toBe(folderId);
});

it('takes back what the role does not allow', async () => {
  const owner = await church.addComputer();
  owner.folders.createFolder('Easter', null);
  await sync(owner);

  church.signIn('operator');
  const volunteer = await church.addComputer();
  await sync(volunteer);
  volunteer.folders.renameFolder(volunteer.folders.getState().folders[0]?.folderId ?? '', 'Mine');
  // The refused push puts the folders back to the last agreed list, so Mine becomes Easter again.
  await sync(volunteer);
  expect([namesOn(volunteer), namesInCloud()]).toEqual([['Easter'], ['Easter']]);
  expect(volunteer.told.at(-1)).toMatchObject({ roleRefusedCount: 1 });
});

it('tells once that the church has no room for more folders, and asks again after the next edit', async () => {
  const computer = await church.addComputer();
  await sync(computer);
  const json = { detail: { code: 'FOLDER_LIMIT' } };
  church.faults.add(PUSH, { instead: { status: 422, json }, times: 1 });

  computer.folders.createFolder('Easter', null);
  // The fault answers one push only. Had the second pass pushed too, Easter would have reached the
  // cloud.
  await sync(computer, computer);
  expect(computer.told).toEqual([{ kinds: [], foldersRefused: 'limit' }]);
  expect([namesOn(computer), namesInCloud()]).toEqual([['Easter'], []]);

  computer.folders.createFolder('Advent', null);
  await sync(computer);
  // Easter goes up along with Advent, because changes are worked out anew against the agreed list,
  // which never took Easter in.
  expect(namesInCloud()).toEqual(['Advent', 'Easter']);
});
