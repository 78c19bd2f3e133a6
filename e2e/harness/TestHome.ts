import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  realpathSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { defaultPaths } from '@shell/chromium/system/paths';

/** A home folder of its own, in which nothing that the program opens reaches the real desktop. */
export class TestHome {
  readonly path = realpathSync(mkdtempSync(join(tmpdir(), 'orvane-')));
  readonly env = {
    HOME: this.path,
    USERPROFILE: this.path,
    APPDATA: join(this.path, 'AppData'),
    XDG_CONFIG_HOME: join(this.path, '.config'),
    XDG_CACHE_HOME: join(this.path, '.cache'),
    OV_USER_DATA_DIR: '',
    PATH: [join(this.path, 'bin'), process.env.PATH].join(delimiter),
  };
  readonly dataFolder = defaultPaths(this.path, this.env).userData;
  readonly #openedLog = join(this.path, 'opened.txt');

  constructor() {
    for (const folder of ['bin', 'Documents', 'Downloads']) mkdirSync(join(this.path, folder));
    mkdirSync(this.dataFolder, { recursive: true });

    for (const opener of ['xdg-open', 'open']) {
      const script = `#!/bin/sh\nprintf '%s\\n' "$1" >> '${this.#openedLog}'\n`;
      writeFileSync(join(this.path, 'bin', opener), script, { mode: 0o755 });
    }
  }

  /** The addresses and paths that the program has asked the desktop to open. */
  opened(): string[] {
    return existsSync(this.#openedLog) ? readFileSync(this.#openedLog, 'utf8').trimEnd().split('\n') : [];
  }

  /** Whether the main process finds a network card. Its probe looks for this file. */
  set isOffline(isOffline: boolean) {
    const marker = join(this.path, 'offline');
    if (isOffline) writeFileSync(marker, '');
    else rmSync(marker, { force: true });
  }

  /** By how much the main process's clock is ahead. Its probe reads this file. */
  set clockAheadMs(ms: number) {
    writeFileSync(join(this.path, 'clock'), String(ms));
  }

  remove(): void {
    rmSync(this.path, { recursive: true, force: true, maxRetries: 10 });
  }
}
