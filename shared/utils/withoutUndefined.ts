/** A copy without the members that are set to nothing. */
export function withoutUndefined<Shape extends object>(record: Shape): Shape {
  const copy = { ...record };
  for (const key in copy) {
    if (copy[key] === undefined) delete copy[key];
  }
  return copy;
}
