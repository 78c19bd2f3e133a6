/*
 * Checks how folder edits made here and in the cloud are applied, merged, compared and cut into
 * pushes. The cases are written in a short notation that one helper turns into states. Cloud
 * states key media by bare id, while local ones use `m:` for cloud media and `l:` for media that
 * only this computer has.
 */
import { describe, expect, it } from 'vitest';
import { applyFolderOps } from './applyOps';
import { diffToOps } from './diffToOps';
import { mergeThreeWay, rekeyUploaded, remapFirstSync, revertToBase } from './merge';
import { EMPTY_CLOUD_FOLDER_STATE, type FolderState } from './types';
import { chunkFolderOps, cloudStateFromWire, cloudStateToWire } from './wire';

/** Folders are written `id`, `id=name`, `parent/id` or `parent/id=name`. */
function state(folders: string[], placements: Record<string, string> = {}): FolderState {
  return {
    folders: folders.map((text) => {
      // Groups that did not match are undefined, so the defaults apply: `a/b=ours` is folder b
      // under a, named ours, and plain `a` is a top-level folder named a.
      const [, parentId = null, folderId = '', name = folderId] =
        /^(?:(\w+)\/)?(\w+)(?:=(.*))?$/.exec(text) ?? [];
      return { folderId, name, parentId };
    }),
    placements: new Map(Object.entries(placements)),
  };
}

describe('applyFolderOps', () => {
  it('ignores a retried create, and sends what names an unknown folder to the top level', () => {
    const next = applyFolderOps(state(['a'], { x: 'a' }), [
      { op: 'createFolder', folderId: 'a', name: 'again', parentId: null },
      { op: 'createFolder', folderId: 'b', name: ' b ', parentId: 'gone' },
      { op: 'placeMedia', mediaIds: ['x'], folderId: 'gone' },
    ]);

    expect(next).toEqual(state(['a', 'b']));
  });

  it('moves the contents of a deleted folder up, leaving its input alone', () => {
    // Builds a fresh state on each call, so the last check compares the input with a copy that no
    // op has touched.
    const tree = () => state(['a', 'a/b', 'b/c'], { x: 'b', y: 'a' });
    const input = tree();

    expect(applyFolderOps(input, [{ op: 'deleteFolder', folderId: 'b' }])).toEqual(
      state(['a', 'a/c'], { x: 'a', y: 'a' }),
    );
    // Media y was filed directly in a top-level folder, so it loses its entry; x stays in b, which
    // only moves up.
    expect(applyFolderOps(input, [{ op: 'deleteFolder', folderId: 'a' }])).toEqual(
      state(['b', 'b/c'], { x: 'b' }),
    );
    expect(input).toEqual(tree());
  });
});

describe('mergeThreeWay', () => {
  // In the placement case, 1 is unchanged here and follows the cloud to b, 2 keeps its move to c,
  // 3 stays unfiled because it was taken out here, and 4 is new from the cloud. In the parent
  // loop, a keeps its local move under b, and b, whose parent a was already seen, goes to the top.
  it.each([
    [
      'a rename here wins',
      state(['a', 'b']),
      state(['a=ours', 'b']),
      state(['a=theirs', 'b=theirs']),
      state(['a=ours', 'b=theirs']),
    ],
    [
      'a delete in the cloud wins and the contents move up',
      state(['a', 'a/b']),
      state(['a', 'a/b=ours', 'b/new'], { 'l:1': 'b', 'm:2': 'b' }),
      state(['a']),
      state(['a', 'a/new'], { 'l:1': 'a', 'm:2': 'a' }),
    ],
    ['a delete here beats a rename there', state(['a']), state([]), state(['a=theirs', 'b']), state(['b'])],
    [
      'a placement follows the cloud unless it changed here',
      state(['a', 'b', 'c'], { 1: 'a', 2: 'a', 3: 'a' }),
      state(['a', 'b', 'c'], { 'm:1': 'a', 'm:2': 'c' }),
      state(['a', 'b', 'c'], { 1: 'b', 2: 'b', 3: 'b', 4: 'b' }),
      state(['a', 'b', 'c'], { 'm:1': 'b', 'm:2': 'c', 'm:4': 'b' }),
    ],
    [
      'a parent loop is broken',
      state(['a', 'b']),
      state(['b/a', 'b']),
      state(['a', 'a/b']),
      state(['b/a', 'b']),
    ],
    ['a loop in the history ends at the top', state(['b/a', 'a/b']), state(['a/c']), state([]), state(['c'])],
  ])('%s', (_, base, local, cloud, merged) => {
    expect(mergeThreeWay(base, local, cloud)).toEqual(merged);
  });
});

describe('diffToOps', () => {
  it('gives the ops that take the cloud to the local state, without local-only media', () => {
    const base = state(['a', 'old'], { 1: 'a', 2: 'old' });
    // Folder c is listed before its parent b, yet b must be created first. Media 1 has no entry
    // here, which yields the placement to null.
    const ops = diffToOps(state(['a=renamed', 'b/c', 'b'], { 'm:2': 'c', 'l:9': 'c' }), base);

    expect(ops.map(({ op, folderId }) => `${op} ${folderId}`)).toEqual([
      'createFolder b',
      'createFolder c',
      'renameFolder a',
      'placeMedia null',
      'placeMedia c',
      'deleteFolder old',
    ]);
    expect(cloudStateFromWire(cloudStateToWire(applyFolderOps(base, ops), 7))).toEqual(
      state(['a=renamed', 'b', 'b/c'], { 2: 'c' }),
    );
  });

  it('stays within the limits of one push', () => {
    const folders = Array.from({ length: 50 }, (_, index) => `f${index}`);
    const placements = Object.fromEntries(Array.from({ length: 1200 }, (_, index) => [`m:${index}`, 'f0']));
    const pushes = chunkFolderOps(diffToOps(state(folders, placements), EMPTY_CLOUD_FOLDER_STATE));

    // The 50 creates fill the first push; the 1200 placements follow as three ops, split by the
    // number of media in each.
    expect(pushes.map((push) => push.length)).toEqual([50, 3]);
    expect(pushes[1]?.map((op) => op.op === 'placeMedia' && op.mediaIds.length)).toEqual([500, 500, 200]);
  });
});

it('adopts each church folder once on a first sync, and never one that is already ours', () => {
  // Parents are matched first: p adopts c, since case and outer spaces are ignored, and only then
  // can child match d under c. By then c is taken, so twin stays separate. The id kept exists on
  // both sides, so early cannot claim it.
  const local = state(['p/child=Sub', 'p=Easter', 'twin=Easter', 'early=Kept', 'kept=Kept'], {
    'l:1': 'child',
  });
  const cloud = state(['c=easter ', 'c/d=sub', 'kept=Kept']);

  expect(remapFirstSync(local, cloud)).toEqual(
    state(['c/d=sub', 'c=easter ', 'twin=Easter', 'early=Kept', 'kept=Kept'], { 'l:1': 'd' }),
  );
  // With nothing adopted, the very same object comes back.
  expect(remapFirstSync(local, EMPTY_CLOUD_FOLDER_STATE)).toBe(local);
});

it('reverts to the base but keeps local-only media in its nearest folder', () => {
  // Folder new is not in the base, so l:1 climbs to its parent a. Folder top has no parent to
  // climb to, so l:2 ends up unfiled, and m:3 is dropped as a cloud edit.
  const local = state(['a=ours', 'a/new', 'top'], { 'l:1': 'new', 'l:2': 'top', 'm:3': 'a' });

  expect(revertToBase(local, state(['a'], { 4: 'a' }))).toEqual(state(['a'], { 'm:4': 'a', 'l:1': 'a' }));
});

it('rekeys uploaded media, letting an existing cloud key win', () => {
  // Item 2 already has a cloud entry in b, which is kept while its local entry in a goes. Item 3
  // has no cloud id yet and keeps its key.
  const local = state(['a', 'b'], { 'l:1': 'a', 'l:2': 'a', 'm:up2': 'b', 'l:3': 'a' });

  expect(rekeyUploaded(local, (id) => (id === '3' ? null : `up${id}`))).toEqual({
    changed: true,
    state: state(['a', 'b'], { 'm:up2': 'b', 'l:3': 'a', 'm:up1': 'a' }),
  });
  expect(rekeyUploaded(local, () => null).state).toBe(local);
});
