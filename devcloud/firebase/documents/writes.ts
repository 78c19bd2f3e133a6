/*
 * Turns the writes of a commit into one batch for the document store. Each change is checked
 * against the access rules and its precondition, worked out on top of the changes before it, and
 * kept by path in `changes`. The store's `commit` is called once, after the whole list has passed,
 * so a throw on the way hands it nothing.
 */
import { z } from 'zod';
import type { CloudState } from '../../state/CloudState';
import type { DocumentFields, DocumentValue } from '../../state/DocumentStore';
import { isAllowed } from './accessRules';
import { assertStorable } from './documentLimits';
import { documentName } from './documentNames';
import { valueAt, withValueAt } from './fieldPaths';
import { StoreError } from './StoreError';
import { toWireValue, wireFields, wireValue } from './wireValues';

const wireList = z.strictObject({ values: z.array(wireValue).default([]) });

/**
 * The key beside `fieldPath` tells the kinds apart. The objects are strict, so a transform with
 * two such keys matches none of them.
 */
const transform = z.union([
  z.strictObject({ fieldPath: z.string(), setToServerValue: z.literal('REQUEST_TIME') }),
  z.strictObject({ fieldPath: z.string(), increment: wireValue }),
  z.strictObject({ fieldPath: z.string(), appendMissingElements: wireList }),
  z.strictObject({ fieldPath: z.string(), removeAllFromArray: wireList }),
]);

const precondition = z.strictObject({ exists: z.boolean().optional(), updateTime: z.string().optional() });

const update = z.strictObject({
  update: z.strictObject({ name: documentName, fields: wireFields.default({}) }),
  updateMask: z.strictObject({ fieldPaths: z.array(z.string()).default([]) }).optional(),
  updateTransforms: z.array(transform).default([]),
  currentDocument: precondition.optional(),
});

/** One change of a commit. `verify` only states what a transaction has relied on. */
export const write = z.union([
  update,
  z.strictObject({ delete: documentName, currentDocument: precondition.optional() }),
  z.strictObject({ verify: documentName, currentDocument: precondition }),
]);

type Write = z.output<typeof write>;

/**
 * Compares by JSON text, so lists and records match by content, records only with their keys in
 * the same order.
 */
const sameValue = (a: DocumentValue) => (b: DocumentValue) => JSON.stringify(a) === JSON.stringify(b);

function transformed(
  current: DocumentValue | undefined,
  change: z.output<typeof transform>,
  now: Date,
): DocumentValue {
  if ('setToServerValue' in change) return now;
  // Anything but a number counts as 0: an increment of 2 makes 5 from 3, and 2 from a missing
  // field.
  if ('increment' in change) return (typeof current === 'number' ? current : 0) + Number(change.increment);

  const list = Array.isArray(current) ? current : [];
  if ('removeAllFromArray' in change) {
    return list.filter((value) => !change.removeAllFromArray.values.some(sameValue(value)));
  }
  return [...list, ...change.appendMissingElements.values.filter((value) => !list.some(sameValue(value)))];
}

function updated(current: DocumentFields, change: z.output<typeof update>, now: Date) {
  // Without a mask the sent fields replace the whole document. With one, even an empty one, the
  // current fields stay except at the masked paths.
  let fields = change.updateMask ? current : change.update.fields;
  for (const fieldPath of change.updateMask?.fieldPaths ?? []) {
    fields = withValueAt(fields, fieldPath, valueAt(change.update.fields, fieldPath));
  }

  // Runs after the mask, and each transform sees the one before: increments of 1 and 2 on a field
  // at 3 report 4, then 6.
  const transformResults = change.updateTransforms.map((one) => {
    const value = transformed(valueAt(fields, one.fieldPath), one, now);
    fields = withValueAt(fields, one.fieldPath, value);
    return toWireValue(value);
  });
  return { fields, transformResults };
}

function pathOf(change: Write): string {
  if ('update' in change) return change.update.name;
  return 'delete' in change ? change.delete : change.verify;
}

/** Makes all of the changes or, with a `StoreError`, none. */
export function commitWrites({ documents, now }: CloudState, uid: string | null, writes: Write[]) {
  const time = new Date(now());
  const changes: Record<string, DocumentFields | null> = {};

  const results = writes.map((change) => {
    const path = pathOf(change);
    if (!isAllowed(documents, uid, 'verify' in change ? 'read' : 'write', path)) {
      throw new StoreError('PERMISSION_DENIED');
    }

    const stored = documents.find(path);
    // `in` rather than `??`, because null marks a document deleted earlier in this commit, which
    // must not fall back to the stored one.
    const current = path in changes ? changes[path] : stored?.fields;
    const { exists, updateTime } = change.currentDocument ?? {};
    if (exists === true && !current) throw new StoreError('NOT_FOUND');
    if (exists === false && current) throw new StoreError('ALREADY_EXISTS');
    // Asks the stored document, not the pending changes. A missing document or an unreadable time
    // equals nothing and fails too.
    if (updateTime !== undefined && Date.parse(updateTime) !== stored?.updatedAt) {
      throw new StoreError('FAILED_PRECONDITION');
    }

    if ('delete' in change) changes[path] = null;
    if (!('update' in change)) return {};

    const { fields, transformResults } = updated(current ?? {}, change, time);
    assertStorable(fields);
    changes[path] = fields;
    return { transformResults };
  });

  const commitTime = new Date(documents.commit(changes)).toISOString();
  return { commitTime, writeResults: results.map((result) => ({ ...result, updateTime: commitTime })) };
}
