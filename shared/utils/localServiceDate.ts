/** The day of a service, as "YYYY-MM-DD" in this computer's time: Sunday at nine is Sunday, wherever the church is. */
export function localServiceDate(moment: Date): string {
  const [month, day] = [moment.getMonth() + 1, moment.getDate()].map((part) => String(part).padStart(2, '0'));
  return `${moment.getFullYear()}-${month}-${day}`;
}
