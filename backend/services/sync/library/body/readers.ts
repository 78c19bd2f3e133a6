import { isRecord } from '@shared/utils/isRecord';

/** Gives the canonical form of a member, or nothing to leave it out. `path` is for the message of a failure. */
export type Reader = (value: unknown, path: string) => unknown;

export type Members = Record<string, Reader>;

/** A reader for each member that a record has. The compiler asks for that of a new one, which `stays` or travels. */
export type MembersOf<Shape> = Record<keyof Shape, Reader>;

/** Leaves a member on this computer. */
export const stays: Reader = () => undefined;

export const text: Reader = (value) => (typeof value === 'string' ? value : undefined);

export const number: Reader = (value) => (typeof value === 'number' ? value : undefined);

export const flag: Reader = (value) => (typeof value === 'boolean' ? value : undefined);

export const onlyTrue: Reader = (value) => value === true || undefined;

export const unlessEmpty =
  (reader: Reader): Reader =>
  (value, path) => {
    const read = reader(value, path);
    return Array.isArray(read) && read.length === 0 ? undefined : read;
  };

export const listOf =
  (entry: Reader): Reader =>
  (value, path) =>
    Array.isArray(value) ? value.map((each, index) => entry(each, `${path}[${index}]`)) : undefined;

/** An entry of a list, which cannot simply be left out: the rest would change places. */
export const requiredText: Reader = (value, path) => {
  if (typeof value === 'string') return value;
  throw new Error(`canonicalizeLibraryItem: expected a string at "${path}"`);
};

export const requiredRecord =
  (members: Members): Reader =>
  (value, path) => {
    if (isRecord(value)) return readMembers(value, members, path);
    throw new Error(`canonicalizeLibraryItem: expected an object at "${path}"`);
  };

export const record = (members: Members) => (value: unknown, path: string) =>
  isRecord(value) ? readMembers(value, members, path) : undefined;

/** The records of a list. What is none cannot be shown, so it is dropped. */
export const recordsOf =
  (entry: (value: Record<string, unknown>, path: string) => unknown): Reader =>
  (value, path) =>
    Array.isArray(value)
      ? value.filter(isRecord).map((each, index) => entry(each, `${path}[${index}]`))
      : undefined;

/** The listed members of a record and no others, so that a new member stays at home until it is listed. */
export function readMembers(source: Record<string, unknown>, members: Members, path = '') {
  const kept: Record<string, unknown> = {};

  for (const [name, read] of Object.entries(members)) {
    const value = read(source[name], path ? `${path}.${name}` : name);
    if (value !== undefined) kept[name] = value;
  }
  return kept;
}
