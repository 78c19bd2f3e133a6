import { spawnSync } from 'node:child_process';
import { createRequire } from 'node:module';
import { buildProgram } from './build/buildProgram';

const args = process.argv.slice(2);
const firstOption = args.findIndex((arg) => arg.startsWith('-'));
const areaCount = firstOption < 0 ? args.length : firstOption;

// Playwright matches against the whole path, where the project's own folder could bear an area's name.
const areas = args.slice(0, areaCount).map((area) => (area.includes('e2e/') ? area : `e2e/.*${area}`));

await buildProgram();

const playwright = createRequire(import.meta.url).resolve('@playwright/test/cli');
const command = [playwright, 'test', ...areas, ...args.slice(areaCount)];
process.exit(spawnSync(process.execPath, command, { stdio: 'inherit' }).status ?? 1);
