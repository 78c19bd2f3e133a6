import { open, stat } from 'node:fs/promises';
import { promisify } from 'node:util';
import { gzip } from 'node:zlib';
import { redactLogText } from '@shared/utils/logRedaction';

const MAX_READ_BYTES = 6 * 1024 ** 2;
const MAX_CHARACTERS = 1_500_000;
const OLD_LOG_MAX_AGE_MS = 24 * 60 * 60_000;

const compress = promisify(gzip);

/** The newest lines of `main.log` and of the one before it, redacted and gzipped. Undefined when nothing was logged. */
export async function packLog(logPath: string | undefined): Promise<Buffer | undefined> {
  if (!logPath) return undefined;

  const oldLogPath = `${logPath}.old`;
  const older = (await isRecent(oldLogPath)) ? await readTail(oldLogPath) : '';
  const text = `${older && `${older}\n`}${await readTail(logPath)}`;
  if (!text.trim()) return undefined;

  // Redacting takes time that the program needs. It only ever shortens a log a little.
  const redacted = redactLogText(lastLines(text, 2 * MAX_CHARACTERS));
  return compress(redacted.slice(-MAX_CHARACTERS));
}

async function isRecent(path: string): Promise<boolean> {
  const modifiedAt = await stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => 0,
  );
  return Date.now() - modifiedAt <= OLD_LOG_MAX_AGE_MS;
}

/** Empty when the file is missing or cannot be read. */
async function readTail(path: string): Promise<string> {
  try {
    await using file = await open(path);
    const { size } = await file.stat();
    const start = Math.max(0, size - MAX_READ_BYTES);
    const { buffer, bytesRead } = await file.read({ buffer: Buffer.alloc(size - start), position: start });

    const text = buffer.toString('utf8', 0, bytesRead);
    return start === 0 ? text : fromNextLine(text);
  } catch {
    return '';
  }
}

function lastLines(text: string, maxCharacters: number): string {
  return text.length <= maxCharacters ? text : fromNextLine(text.slice(-maxCharacters));
}

/** Half a line could end in half a token, which no rule of the redaction knows. */
function fromNextLine(text: string): string {
  return text.slice(text.indexOf('\n') + 1);
}
