/*
 * Converts values between their tagged form on the wire and plain ones in the store. The schemas
 * read, and `toWireValue` with `toWireFields` writes; both directions recurse through lists and
 * maps.
 */
import { z } from 'zod';
import type { DocumentFields, DocumentValue } from '../../state/DocumentStore';

/**
 * Null may arrive as JSON's null or as the enum's name.
 */
const asNull = z.object({ nullValue: z.literal([null, 'NULL_VALUE']) }).transform(() => null);
const asBoolean = z.object({ booleanValue: z.boolean() }).transform(({ booleanValue }) => booleanValue);
const asInteger = z
  .object({ integerValue: z.union([z.string(), z.number()]) })
  .transform(({ integerValue }) => Number(integerValue));
/**
 * Text is taken as well, since JSON has no number for `NaN` or `Infinity`.
 */
const asDouble = z
  .object({ doubleValue: z.union([z.number(), z.string()]) })
  .transform(({ doubleValue }) => Number(doubleValue));
const asText = z.object({ stringValue: z.string() }).transform(({ stringValue }) => stringValue);
const asTime = z
  .object({ timestampValue: z.string() })
  .transform(({ timestampValue }) => new Date(timestampValue));
/**
 * `wireValue` is declared further down and refers back to this, so it is looked up only when a
 * value is parsed. An empty list may come without `values`.
 */
const asList = z
  .object({ arrayValue: z.object({ values: z.lazy(() => z.array(wireValue)).default([]) }) })
  .transform(({ arrayValue }) => arrayValue.values);
const asMap = z
  .object({ mapValue: z.object({ fields: z.lazy(() => wireFields).default({}) }) })
  .transform(({ mapValue }) => mapValue.fields);

/** A value as it travels, `{stringValue: 'Main hall'}`, read as what it stands for. */
export const wireValue: z.ZodType<DocumentValue> = z.union([
  asText,
  asBoolean,
  asInteger,
  asDouble,
  asNull,
  asTime,
  asList,
  asMap,
]);

export const wireFields: z.ZodType<DocumentFields> = z.record(z.string(), wireValue);

export function toWireValue(value: DocumentValue): Record<string, unknown> {
  if (value === null) return { nullValue: null };
  // Dates and lists must be handled before the `switch`, where `typeof` would lead them to the map
  // case.
  if (value instanceof Date) return { timestampValue: value.toISOString() };
  if (Array.isArray(value)) return { arrayValue: { values: value.map(toWireValue) } };

  switch (typeof value) {
    case 'boolean':
      return { booleanValue: value };
    case 'string':
      return { stringValue: value };
    case 'number':
      // The store keeps no difference between integers and doubles: 2 leaves as `integerValue`
      // `'2'` even if it came as a double, and 2.5 leaves as `doubleValue`.
      return Number.isInteger(value) ? { integerValue: String(value) } : { doubleValue: value };
    default:
      return { mapValue: { fields: toWireFields(value) } };
  }
}

export function toWireFields(fields: DocumentFields): Record<string, unknown> {
  return Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, toWireValue(value)]));
}
