/**
 * Names a caught value for a log line. Logs never quote an error's message: it can carry a path with
 * the user's name or text from a slide, and logs travel with problem reports.
 */
export function errorName(error: unknown): string {
  return textField(error, 'name') ?? typeof error;
}

/** The error's text code, such as "ENOENT", or "unknown". */
export function errorCode(error: unknown): string {
  return textField(error, 'code') ?? 'unknown';
}

/** The text to show for a caught value, in a failure record or a notice. */
export function errorMessage(error: unknown): string {
  return textField(error, 'message') ?? String(error);
}

/** The data that a log line carries about a caught error. */
export function errorFields(error: unknown): { error: string; code: string } {
  return { error: errorName(error), code: errorCode(error) };
}

function textField(value: unknown, field: string): string | undefined {
  if (typeof value !== 'object' || value === null) return undefined;

  const text: unknown = Reflect.get(value, field);
  return typeof text === 'string' && text !== '' ? text : undefined;
}
