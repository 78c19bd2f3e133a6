/*
 * Reads and replaces single values deep inside a document by a dotted path. Both ways split the
 * path with `namesOf`, and a change builds new maps along the path instead of altering the given
 * ones.
 */
import { isRecord } from '@shared/utils/isRecord';
import type { DocumentFields, DocumentValue } from '../../state/DocumentStore';

const isMap = (value: DocumentValue | undefined): value is DocumentFields =>
  isRecord(value) && !(value instanceof Date);

/** `` editor.`odd name` `` gives both names. */
function namesOf(fieldPath: string): string[] {
  // The quoted form is tried first, so a dot within backticks does not split: `` a.`b.c` `` gives
  // `a` and `b.c`. A backslash there keeps the character after it.
  return [...fieldPath.matchAll(/`((?:\\.|[^`\\])*)`|[^.]+/g)].map(
    ([name, quoted]) => quoted?.replace(/\\(.)/g, '$1') ?? name,
  );
}

export function valueAt(fields: DocumentFields, fieldPath: string): DocumentValue | undefined {
  let value: DocumentValue | undefined = fields;
  for (const name of namesOf(fieldPath)) value = isMap(value) ? value[name] : undefined;
  return value;
}

function replaceAt(
  fields: DocumentFields,
  [name = '', ...rest]: string[],
  value: DocumentValue | undefined,
): DocumentFields {
  const { [name]: current, ...others } = fields;
  // A parent that is missing or no map is replaced by a new map, so setting `a.b` to 1 in `{ a: 5
  // }` gives `{ a: { b: 1 } }`.
  const next = rest.length > 0 ? replaceAt(isMap(current) ? current : {}, rest, value) : value;
  return next === undefined ? others : { ...others, [name]: next };
}

/** A copy with this value at the path. Without a value the field goes. */
export function withValueAt(
  fields: DocumentFields,
  fieldPath: string,
  value: DocumentValue | undefined,
): DocumentFields {
  return replaceAt(fields, namesOf(fieldPath), value);
}
