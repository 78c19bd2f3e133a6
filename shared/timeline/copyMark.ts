const COPY_MARK = ' (Copy)';
const MARKS_AT_END = /(?: \(Copy\))+$/;
const ANY_MARKS_AT_END = /(?: \(copy\))+$/i;

/** The name by which the operator tells a copy from its original in the service. */
export function titleOfCopy(title: string): string {
  return title + COPY_MARK;
}

/** For the screens, since the marks are the operator's alone. The library has one of its own for an arrangement. */
export function titleOnScreens(title: string): string {
  return title.replace(ANY_MARKS_AT_END, '');
}

export function withoutCopyMark(title: string): string {
  return title.replace(MARKS_AT_END, '');
}

/** A service's title after its song or deck was renamed in the library. One that was typed in the service stays. */
export function renamedWith(title: string, before: string, after: string): string {
  const isNamedAfter = title === before || (title.startsWith(before) && withoutCopyMark(title) === before);
  return isNamedAfter ? after + title.slice(before.length) : title;
}
