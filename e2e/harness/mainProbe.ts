// Loaded by Node into the main process ahead of the program, which knows nothing of it.
import fs, { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire, syncBuiltinESMExports } from 'node:module';
import { Socket } from 'node:net';
import os, { homedir } from 'node:os';
import { join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';

const LOOPBACK_HOST = /^(localhost|127\.[\d.]+|::1)$/;

const report = (problem: string) => console.error(`[problem] ${problem}`);
const describe = (error: unknown) => (error instanceof Error ? error.stack : String(error));

console.error(`[pid] ${process.pid}`);
process.on('uncaughtExceptionMonitor', (error) => report(`Uncaught in the main process: ${describe(error)}`));
process.on('unhandledRejection', (reason) => report(`Unhandled in the main process: ${describe(reason)}`));
process.on('SIGUSR2', () => {
  throw new Error('Injected fault');
});

const { connect } = Socket.prototype;
Socket.prototype.connect = function (this: Socket, ...args: unknown[]) {
  const [options, positionalHost] = args.flat();
  const { host = 'localhost', port } = Object(typeof options === 'object' ? options : { port: options });
  const named = typeof positionalHost === 'string' ? positionalHost : host;
  if (port !== undefined) console.error(`[connection] ${named}:${port}`);
  if (!LOOPBACK_HOST.test(named)) report(`The main process connected to ${named}`);
  return Reflect.apply(connect, this, args);
};

// What a new browser profile holds in place of the page's settings: the bridge runs ahead of the page's own scripts.
const firstSettings = process.env.TEST_FIRST_SETTINGS;
if (firstSettings) {
  const record = "'orvane-unified-store'";
  const keep = `localStorage.getItem(${record}) ?? localStorage.setItem(${record}, ${JSON.stringify(firstSettings)})`;

  fs.readFileSync = new Proxy(fs.readFileSync, {
    apply(read, self, args) {
      const content = Reflect.apply(read, self, args);
      // A page without an address of its own has no storage.
      return /bridge-chromium\.js$/.test(String(args[0])) ? `try { ${keep}; } catch {}\n${content}` : content;
    },
  });
}

// The harness pulls the cable by leaving a file in the temporary home.
const { networkInterfaces } = os;
os.networkInterfaces = () => (existsSync(join(homedir(), 'offline')) ? {} : networkInterfaces());
syncBuiltinESMExports();

// The program takes presets' pictures below normal priority, and the journeys that run beside this one would starve
// them for minutes. A benchmark, which has no such neighbours, keeps that priority.
if (process.env.TEST_WORKER_INDEX) {
  const { priority } = os.constants;
  Object.assign(os.constants, { priority: { ...priority, PRIORITY_BELOW_NORMAL: priority.PRIORITY_NORMAL } });
}

// For a journey that must not meet one of the program's time limits, however slow the machine.
const liftedLimitMs = Number(process.env.TEST_LIFTED_LIMIT_MS);
if (liftedLimitMs) {
  const NEVER_MS = 2 ** 31 - 1;

  globalThis.setTimeout = new Proxy(setTimeout, {
    apply: (start, self, [callback, delayMs, ...args]) =>
      Reflect.apply(start, self, [callback, delayMs === liftedLimitMs ? NEVER_MS : delayMs, ...args]),
  });
}

// The harness moves this process's clock by a file in the temporary home, and a signal to read it again.
const clockFile = join(homedir(), 'clock');
const SystemDate = Date;
function followClock(): void {
  if (!existsSync(clockFile)) return;

  const aheadMs = Number(readFileSync(clockFile, 'utf8'));
  const now = () => SystemDate.now() + aheadMs;
  globalThis.Date = new Proxy(SystemDate, {
    construct: (target, args, newTarget) =>
      Reflect.construct(target, args.length > 0 ? args : [now()], newTarget),
    get: (target, name) => (name === 'now' ? now : Reflect.get(target, name)),
  });
}
followClock();
process.on('SIGIO', followClock);

// A file in the temporary home stands in for the system's keyring.
const vaultFile = join(homedir(), 'vault');
const require = createRequire(import.meta.url);
require('@napi-rs/keyring').Entry = class {
  getPassword = () => (existsSync(vaultFile) ? readFileSync(vaultFile, 'utf8') : null);
  setPassword = (password: string) => writeFileSync(vaultFile, password);
};

// A signal that is harmless when something else sends it.
process.on('SIGWINCH', () => {
  setFlagsFromString('--expose-gc');
  runInNewContext('gc')();
  console.error(`[memory] ${JSON.stringify(process.memoryUsage())}`);
});
