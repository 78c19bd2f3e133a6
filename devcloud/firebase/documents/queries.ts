/*
 * Parses a structured query and runs it over one collection of the store. Each document gets a
 * key, its values for the `orderBy` fields, and the same key comparison serves both the cursors
 * and the sorting. The schemas are strict, so a query with a clause they do not know fails to
 * parse instead of being answered as if the clause were absent.
 */
import { z } from 'zod';
import type { DocumentStore, DocumentValue, StoredDocument } from '../../state/DocumentStore';
import { valueAt } from './fieldPaths';
import { wireValue } from './wireValues';

const cursor = z.strictObject({ values: z.array(wireValue), before: z.boolean().default(false) });

const order = z.strictObject({
  field: z.strictObject({ fieldPath: z.string() }),
  direction: z.enum(['ASCENDING', 'DESCENDING']).default('ASCENDING'),
});

/** What the program asks for: one collection, in the order of some fields, from and up to some values. */
export const structuredQuery = z.strictObject({
  from: z.tuple([z.strictObject({ collectionId: z.string() })]),
  orderBy: z.array(order).default([]),
  startAt: cursor.optional(),
  endAt: cursor.optional(),
  limit: z.number().optional(),
});

type StructuredQuery = z.output<typeof structuredQuery>;

const DOCUMENT_ID = '__name__';

/** Values of different kinds are in the order of these. */
const KINDS = ['null', 'boolean', 'number', 'time', 'string', 'object'];

/**
 * Lists and maps both count as `object`, and dates are told apart first because `typeof` would
 * call them that too.
 */
function kindOf(value: DocumentValue): number {
  if (value === null) return KINDS.indexOf('null');
  return KINDS.indexOf(value instanceof Date ? 'time' : typeof value);
}

/**
 * Two dates of the same moment are different objects, so they pass the `===` test but still give
 * 0, being neither less nor greater. Results are whole numbers, on which the cursor filters rely.
 */
function compareValues(a: DocumentValue, b: DocumentValue): number {
  if (kindOf(a) !== kindOf(b)) return kindOf(a) - kindOf(b);
  if (a === null || b === null || a === b) return 0;
  return a < b ? -1 : Number(a > b);
}

/** The matching documents in their order. One without a field that is ordered by does not match. */
export function runQuery(
  documents: DocumentStore,
  parent: string,
  { from, orderBy, startAt, endAt, limit }: StructuredQuery,
): StoredDocument[] {
  // An empty parent is dropped, so that a collection at the root gets no leading slash.
  const collection = [parent, from[0].collectionId].filter(Boolean).join('/');

  const keyOf = ({ path, fields }: StoredDocument) =>
    orderBy.map(({ field }) => (field.fieldPath === DOCUMENT_ID ? path : valueAt(fields, field.fieldPath)));
  const compareKeys = (a: DocumentValue[], b: DocumentValue[]) => {
    // Goes by the length of `b`, so a cursor may name fewer values than there are orders: `[3]` is
    // compared with the first field alone.
    for (const [index, value] of b.entries()) {
      const difference = compareValues(a[index] ?? null, value);
      if (difference !== 0) return orderBy[index]?.direction === 'DESCENDING' ? -difference : difference;
    }
    return 0;
  };

  // Incomplete keys must go before anything is compared. With `before`, a start keeps keys equal
  // to the cursor (0 or more), and without it only later ones (1 or more); an end works the other
  // way round. Descending order is already in the comparison, so cursors follow the query's
  // direction. No limit means all rows.
  return documents
    .list(collection)
    .map((document) => ({ document, key: keyOf(document) }))
    .filter((row): row is { document: StoredDocument; key: DocumentValue[] } => !row.key.includes(undefined))
    .filter(({ key }) => !startAt || compareKeys(key, startAt.values) >= (startAt.before ? 0 : 1))
    .filter(({ key }) => !endAt || compareKeys(key, endAt.values) <= (endAt.before ? -1 : 0))
    .sort((a, b) => compareKeys(a.key, b.key))
    .slice(0, limit)
    .map(({ document }) => document);
}
