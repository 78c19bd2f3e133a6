/**
 * The one JSON text of a value: members sorted by UTF-16 code unit, no spaces, absent members left out. Library items
 * and services are hashed in this form, so every computer and the cloud must write the same bytes. `path` is where the
 * value stands, for the message of a failure.
 */
export function serializeCanonical(value: unknown, path = ''): string {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return JSON.stringify(value);
    case 'number':
      if (Number.isFinite(value)) return JSON.stringify(value);
      throw new Error(`canonicalizeLibraryItem: non-finite number at "${path || '<root>'}"`);
    case 'object':
      if (value === null) return 'null';
      return Array.isArray(value) ? serializeList(value, path) : serializeMembers(value, path);
    default:
      throw new Error(
        `canonicalizeLibraryItem: value of type ${typeof value} cannot be canonicalized at "${path || '<root>'}"`,
      );
  }
}

function serializeList(list: readonly unknown[], path: string): string {
  const entries = Array.from(list, (entry, index) => serializeCanonical(entry ?? null, `${path}[${index}]`));
  return `[${entries.join(',')}]`;
}

function serializeMembers(record: object, path: string): string {
  const members = Object.entries(record)
    .filter(([, value]) => value !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(
      ([name, value]) =>
        `${JSON.stringify(name)}:${serializeCanonical(value, path ? `${path}.${name}` : name)}`,
    );
  return `{${members.join(',')}}`;
}
