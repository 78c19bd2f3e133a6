import { execFile, execFileSync } from 'node:child_process';
import {
  chmodSync,
  cpSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { ROOT } from '../../scripts/build/project';

const run = promisify(execFile);

/** All that its commands can find, besides what a journey puts there: no browser, and nothing that could install one. */
const COMMANDS = ['sh', 'env', 'npm', 'cat', 'sleep'];

/**
 * A clone of the program's folder on a computer of its own, with the real start scripts. In place of the program stands
 * a script that a journey writes, and in place of the packages a single one, from a registry on this computer.
 */
export class Project {
  readonly path = mkdtempSync(join(tmpdir(), 'orvane-clone-'));
  readonly #bin = join(this.path, 'bin');
  #registry: Server | null = null;
  #port = 0;

  constructor() {
    for (const name of ['scripts', 'shell', 'tsconfig.json', 'tsconfig.base.json'])
      cpSync(join(ROOT, name), join(this.path, name), { recursive: true });

    writeFileSync(
      join(this.path, 'scripts', 'build', 'buildProgram.ts'),
      `export const buildProgram = async () => console.log('Building');`,
    );

    mkdirSync(this.#bin);
    for (const name of COMMANDS) {
      const path = execFileSync('sh', ['-c', `command -v ${name}`], { encoding: 'utf8' }).trim();
      symlinkSync(path, join(this.#bin, name));
    }
    symlinkSync(process.execPath, join(this.#bin, 'node'));
    symlinkSync(join(ROOT, 'node_modules', '.bin', 'tsx'), join(this.#bin, 'tsx'));
  }

  /** Puts a shell script among the computer's commands, and answers its path. */
  addCommand(name: string, script = ''): string {
    const path = join(this.#bin, name);
    writeFileSync(path, `#!/bin/sh\n${script}\n`);
    chmodSync(path, 0o755);
    return path;
  }

  /** Leaves this in place of the built program. */
  build(script: string): void {
    mkdirSync(join(this.path, 'dist'), { recursive: true });
    writeFileSync(join(this.path, 'dist', 'main-chromium.js'), script);
  }

  async connect(): Promise<void> {
    const registry = createServer((request, response) => {
      const path = join(this.path, 'registry', `${request.url}`);
      if (request.url?.endsWith('.tgz') && existsSync(path)) response.end(readFileSync(path));
      else response.end('{}');
    });
    await new Promise<void>((resolve) => registry.listen(this.#port, '127.0.0.1', resolve));
    this.#port = (registry.address() as AddressInfo).port;
    this.#registry = registry;
  }

  async disconnect(): Promise<void> {
    this.#registry?.closeAllConnections();
    await new Promise((resolve) => this.#registry?.close(resolve) ?? resolve(null));
    this.#registry = null;
  }

  /** Brings the clone to a version of the program that needs this version of its one package, as `git pull` does. */
  pull(version: string): void {
    const registry = join(this.path, 'registry');
    mkdirSync(join(registry, 'package'), { recursive: true });
    writeFileSync(join(registry, 'package', 'package.json'), JSON.stringify({ name: 'hymnal', version }));
    execFileSync('tar', ['-czf', `hymnal-${version}.tgz`, 'package'], { cwd: registry });

    const { scripts } = JSON.parse(readFileSync(join(ROOT, 'package.json'), 'utf8'));
    const manifest = { name: 'orvane', version: '1.0.0', type: 'module', dependencies: { hymnal: version } };
    const resolved = `http://127.0.0.1:${this.#port}/hymnal-${version}.tgz`;
    const lock = {
      name: 'orvane',
      lockfileVersion: 3,
      requires: true,
      packages: { '': manifest, 'node_modules/hymnal': { version, resolved } },
    };
    writeFileSync(join(this.path, 'package.json'), JSON.stringify({ ...manifest, scripts }));
    writeFileSync(join(this.path, 'package-lock.json'), JSON.stringify(lock));
  }

  installedVersion(): string | undefined {
    const path = join(this.path, 'node_modules', 'hymnal', 'package.json');
    return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).version : undefined;
  }

  /** Lends it a package of the real program. */
  lendPackage(name: string): void {
    symlinkSync(join(ROOT, 'node_modules', name), join(this.path, 'node_modules', name));
  }

  /** Runs one of the project's own commands, and answers all that it says. */
  async npm(command: string, env?: Record<string, string>): Promise<string> {
    const options = {
      cwd: this.path,
      env: {
        HOME: this.path,
        PATH: this.#bin,
        npm_config_registry: `http://127.0.0.1:${this.#port}`,
        ...env,
      },
    };
    const { stdout, stderr } = await run('npm', ['run', command], options).catch((error) => error);
    return stdout + stderr;
  }

  async dispose(): Promise<void> {
    await this.disconnect();
    rmSync(this.path, { recursive: true, force: true, maxRetries: 10 });
  }
}
