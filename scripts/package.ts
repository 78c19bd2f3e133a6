import { readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseEnv } from 'node:util';
import { readCloudSettings } from '@shared/config/cloudSettings';
import { APP_ID } from '@shell/electron/appId';
import { build, type Configuration } from 'electron-builder';
import sharp from 'sharp';
import { buildProgram } from './build/buildProgram';
import { writePackagedSettings } from './build/packagedSettings';
import { DIST, ROOT } from './build/project';

const ICON_SIZE = 1024;
const icon = join(DIST, 'icon.png');
const settingsFolder = join(ROOT, '.cache', 'package');
const entitlements = join(ROOT, 'scripts/entitlements.mac.plist');
const hasCertificate = Boolean(process.env.CSC_LINK || process.env.CSC_NAME);

const config: Configuration = {
  appId: APP_ID,
  productName: 'Orvane',
  icon,
  directories: { output: 'release' },
  files: [
    'dist/**',
    '!dist/**/*.map',
    '!dist/*-chromium.js',
    '!dist/.stamps',
    '!dist/icon.png',
    // The entry script looks for its settings beside itself.
    { from: relative(ROOT, settingsFolder), to: 'dist', filter: ['.env'] },
  ],
  // SQLite and the image library open files by their real paths, which nothing inside an archive has.
  asar: false,
  // Every native module comes prebuilt, for an interface that Node and Electron share.
  npmRebuild: false,
  protocols: [{ name: 'Orvane', schemes: ['orvane'] }],
  fileAssociations: [
    { ext: 'ovv', name: 'Orvane video', role: 'Viewer' },
    { ext: 'ovi', name: 'Orvane image', role: 'Viewer' },
  ],
  mac: {
    target: ['dmg', 'zip'],
    category: 'public.app-category.productivity',
    // Apple silicon calls a program without any signature damaged, so at the least it is signed ad hoc.
    identity: hasCertificate ? undefined : '-',
    // With the credentials that the environment holds. Apple takes nothing that is signed ad hoc.
    notarize: hasCertificate,
    entitlements,
    entitlementsInherit: entitlements,
    extendInfo: { NSMicrophoneUsageDescription: 'Orvane listens to the microphone you choose in Settings.' },
  },
  win: { target: 'nsis' },
  // The installer registers file types only when it installs for every user.
  nsis: { perMachine: true },
};

await buildProgram();
writePackagedSettings(ROOT, settingsFolder);

const logo = join(ROOT, 'frontend/src/assets/logo.svg');
await sharp(logo, { density: 1200 }).resize(ICON_SIZE, ICON_SIZE).png().toFile(icon);

// With a feed, the packager also writes what goes into its folder. Uploading that is up to whoever keeps it.
const packagedSettings = parseEnv(readFileSync(join(settingsFolder, '.env'), 'utf8'));
const { updateFeedUrl } = readCloudSettings(packagedSettings).settings;
const publish = updateFeedUrl ? { provider: 'generic' as const, url: updateFeedUrl } : null;

await build({ projectDir: ROOT, config: { ...config, publish }, publish: 'never' });
