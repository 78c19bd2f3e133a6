/*
 * Estimates the size of a document by walking its fields, and refuses a shape or a size that
 * cannot be stored. The three counting functions call each other for nested values, and a refusal
 * anywhere inside leaves through `assertStorable` as a `StoreError`.
 */
import type { DocumentFields, DocumentValue } from '../../state/DocumentStore';
import { StoreError } from './StoreError';

const MAX_BYTES = 1024 ** 2;
/** The name and the overhead of a document, generously. */
const EMPTY_BYTES = 200;

const refuse = (message: string) => new StoreError('INVALID_ARGUMENT', message);

const textBytes = (text: string) => Buffer.byteLength(text) + 1;

function listBytes(list: readonly DocumentValue[]): number {
  // Only direct elements are looked at: `[[1]]` is refused, while a list within a map within a
  // list passes.
  if (list.some(Array.isArray)) throw refuse('A list can hold no list.');
  return list.reduce<number>((sum, value) => sum + valueBytes(value), 0);
}

function fieldBytes(fields: DocumentFields): number {
  return Object.entries(fields).reduce((sum, [name, value]) => {
    if (name === '' || /^__.*__$/.test(name)) throw refuse(`"${name}" can be no field's name.`);
    return sum + textBytes(name) + valueBytes(value);
  }, 0);
}

function valueBytes(value: DocumentValue): number {
  if (typeof value === 'string') return textBytes(value);
  if (value === null || typeof value === 'boolean') return 1;
  // Dates must be caught here, or they would be counted as maps without fields.
  if (typeof value === 'number' || value instanceof Date) return 8;
  return Array.isArray(value) ? listBytes(value) : fieldBytes(value);
}

/** Refuses a document that the real store does not take. */
export function assertStorable(fields: DocumentFields): void {
  if (EMPTY_BYTES + fieldBytes(fields) > MAX_BYTES) throw refuse('A document holds at most 1 MiB.');
}
