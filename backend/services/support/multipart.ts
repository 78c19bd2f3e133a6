/*
 * Joins text fields and at most one file into a single buffer, and returns it with the content
 * type that names its boundary. The two have to be sent together.
 */
import { randomUUID } from 'node:crypto';

/** A `multipart/form-data` body. `FormData` would write every line end of a log as two characters. */
export function buildMultipart(
  fields: Record<string, string>,
  file?: { field: string; name: string; type: string; bytes: Uint8Array },
): { contentType: string; body: Buffer } {
  // The boundary must not occur in any part, which the random UUID ensures in practice. With 16 +
  // 11 + 32 = 59 characters it stays below the 70 that multipart allows.
  const boundary = `----OrvaneReport${Date.now().toString(16)}${randomUUID().replaceAll('-', '')}`;
  const head = (...lines: string[]) => `--${boundary}\r\n${lines.join('\r\n')}\r\n\r\n`;

  const parts: (string | Uint8Array)[] = Object.entries(fields).flatMap(([name, value]) => [
    head(`Content-Disposition: form-data; name="${name}"`),
    value,
    '\r\n',
  ]);
  if (file) {
    const disposition = `Content-Disposition: form-data; name="${file.field}"; filename="${file.name}"`;
    parts.push(head(disposition, `Content-Type: ${file.type}`), file.bytes, '\r\n');
  }
  parts.push(`--${boundary}--\r\n`);

  // Only strings are encoded, as UTF-8. The bytes of the file go in as they are, since a gzipped
  // log would not survive a turn through text.
  return {
    contentType: `multipart/form-data; boundary=${boundary}`,
    body: Buffer.concat(parts.map((part) => (typeof part === 'string' ? Buffer.from(part) : part))),
  };
}
