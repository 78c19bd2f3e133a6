/**
 * Formats epoch milliseconds as hour and two-digit minute, in the runtime's default locale and
 * time zone.
 */
export function timeOfDay(wallMs: number): string {
  return new Date(wallMs).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' });
}
