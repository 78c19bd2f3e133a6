/** For what other programs and services write, where null counts as absent. A value that holds none is given back as it is. */
export function withoutNulls<Value>(value: Value): Value {
  if (!holdsNull(value)) return value;

  return JSON.parse(JSON.stringify(value), (_key, member) => {
    if (member === null) return undefined;
    return Array.isArray(member) ? member.filter(() => true) : member;
  });
}

function holdsNull(value: unknown): boolean {
  return value === null || (typeof value === 'object' && Object.values(value).some(holdsNull));
}
