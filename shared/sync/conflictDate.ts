const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/**
 * The date in every name that sync gives to a clash, as in "Sep 1". The platform's own formatter differs between
 * machines, and one moment must be named alike on all.
 */
export function formatConflictDate(date: Date): string {
  return `${MONTHS[date.getMonth()]} ${date.getDate()}`;
}
