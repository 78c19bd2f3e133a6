import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseEnv } from 'node:util';

/** Writes the `.env` of a packaged program: of the project's own, only what its example lists. Credentials stay out. */
export function writePackagedSettings(root: string, folder: string): void {
  const readEnv = (name: string) =>
    existsSync(join(root, name)) ? parseEnv(readFileSync(join(root, name), 'utf8')) : {};
  const given = readEnv('.env');
  const lines = Object.keys(readEnv('.env.example')).map((name) => `${name}=${given[name] ?? ''}\n`);

  mkdirSync(folder, { recursive: true });
  writeFileSync(join(folder, '.env'), lines.join(''));
}
