/*
 * Exercises `write` and `commitWrites` together on one preferences document: masks, server values,
 * storage limits and atomic commits. Each test starts its own state, sends writes in wire form and
 * reads the stored fields back.
 */
import { expect, it } from 'vitest';
import { CloudState } from '../../state/CloudState';
import type { DocumentFields } from '../../state/DocumentStore';
import { toWireFields } from './wireValues';
import { commitWrites, write } from './writes';

/**
 * The clock stands still, so that a server time can be compared exactly.
 */
const NOW = 1000;
const PATH = 'users/ann/settings/preferences';
const NAME = `projects/p/databases/(default)/documents/${PATH}`;

function start(fields: DocumentFields = { editor: { grid: true }, seen: ['a'], count: 2 }) {
  const state = new CloudState(() => NOW);
  state.documents.commit({ [PATH]: fields });
  // Commits as `ann`, whom the access rules let write this path.
  const commit = (...writes: unknown[]) =>
    commitWrites(
      state,
      'ann',
      writes.map((one) => write.parse(one)),
    );
  return { commit, read: () => state.documents.find(PATH)?.fields };
}

const update = (fields: DocumentFields) => ({ name: NAME, fields: toWireFields(fields) });

it('merges the fields that a mask names, and removes those it names in vain', () => {
  const { commit, read } = start();

  // `editor.snap` is set beside `grid`. The odd name and `count` are in the mask but not in the
  // update, so `count` goes; `other` is in the update but not in the mask, so it is ignored.
  commit({
    update: update({ editor: { snap: false }, other: 1 }),
    updateMask: { fieldPaths: ['editor.snap', 'editor.`odd name`', 'count'] },
  });
  expect(read()).toEqual({ editor: { grid: true, snap: false }, seen: ['a'] });

  // Without a mask the update replaces the whole document.
  commit({ update: update({ other: 1 }) });
  expect(read()).toEqual({ other: 1 });
});

it("works out the server's own values", () => {
  const { commit, read } = start();
  const values = [{ stringValue: 'a' }, { stringValue: 'b' }];

  // The empty mask leaves the existing fields alone, so only the transforms act: 2 + 3 gives 5,
  // and `seen` gains just `b`, as it has `a` already.
  commit({
    update: update({}),
    updateMask: {},
    updateTransforms: [
      { fieldPath: 'at', setToServerValue: 'REQUEST_TIME' },
      { fieldPath: 'count', increment: { integerValue: '3' } },
      { fieldPath: 'seen', appendMissingElements: { values } },
    ],
  });
  expect(read()).toEqual({ editor: { grid: true }, at: new Date(NOW), count: 5, seen: ['a', 'b'] });
});

it('takes no document that the real store refuses', () => {
  const { commit, read } = start({});
  commit({ update: update({ text: 'x'.repeat(600_000) }) });

  // The first has as many characters as the text accepted above, but at two bytes each they make
  // 1,200,000, over the limit of 1,048,576. The others break the rules on nested lists and field
  // names.
  const refused: DocumentFields[] = [
    { text: 'ж'.repeat(600_000) },
    { lists: [[1]] },
    { map: { __name__: 1 } },
    { '': 1 },
  ];
  for (const fields of refused)
    expect(() => commit({ update: update(fields) })).toThrow(expect.objectContaining({ httpStatus: 400 }));
  expect(read()?.text).toHaveLength(600_000);
});

it('makes all changes of a commit or none', () => {
  const { commit, read } = start({ count: 1 });
  const change = { update: update({ count: 2 }) };

  // In each of these commits the first write would succeed alone, and the second is refused: for a
  // document that exists, an outdated time, or a path that nobody may write. The count staying 1
  // shows that the first was not kept.
  expect(() => commit(change, { ...change, currentDocument: { exists: false } })).toThrow('exists already');
  expect(() =>
    commit(change, { verify: NAME, currentDocument: { updateTime: '2000-01-01T00:00:00Z' } }),
  ).toThrow('changed meanwhile');
  expect(() => commit(change, { delete: 'projects/p/databases/(default)/documents/users/ann' })).toThrow(
    'permissions',
  );
  expect(read()).toEqual({ count: 1 });
});
