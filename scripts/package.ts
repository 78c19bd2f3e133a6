import { readFileSync } from 'node:fs';
import { join, relative } from 'node:path';
import { parseEnv } from 'node:util';
import { readCloudSettings } from '@shared/config/cloudSettings';
import { APP_ID } from '@shell/electron/appId';
import { build, type Configuration } from 'electron-builder';
import sharp from 'sharp';
import { buildProgram } from './build/buildProgram';
import { fetchNativePackages } from './build/nativePackages';
import { writePackagedSettings } from './build/packagedSettings';
import { DIST, ROOT } from './build/project';

const ICON_SIZE = 1024;
const icon = join(DIST, 'icon.png');
const settingsFolder = join(ROOT, '.cache', 'package');
const entitlements = join(ROOT, 'scripts/entitlements.mac.plist');
const nativePackages = join(ROOT, '.cache', 'native');
const hasCertificate = Boolean(process.env.CSC_LINK || process.env.CSC_NAME);

/** A Mac's installer is made for both kinds of Mac, and one for Windows runs on either kind of PC. */
const processors: ('x64' | 'arm64')[] = process.platform === 'darwin' ? ['x64', 'arm64'] : ['x64'];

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

    // Of the binaries, each installer holds only those that it can run.
    '!node_modules/better-sqlite3/{deps,src,node_modules}/**',
    `!node_modules/better-sqlite3/prebuilds/!(${process.platform}-\${arch}).node`,
    '!node_modules/@julusian/midi/{src-cpp,vendor}/**',
    `!node_modules/@julusian/midi/prebuilds/!(midi-${process.platform}-\${arch})/**`,
    '!node_modules/@img/sharp-*/**',
    '!node_modules/@napi-rs/keyring-*/**',
    {
      from: `${relative(ROOT, nativePackages)}/\${arch}/node_modules`,
      to: 'node_modules',
      filter: ['@img/sharp-*/**', '@napi-rs/keyring-*/**'],
    },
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
    target: ['dmg', 'zip'].map((target) => ({ target, arch: processors })),
    category: 'public.app-category.productivity',
    // Apple silicon calls a program without any signature damaged, so at the least it is signed ad hoc.
    identity: hasCertificate ? undefined : '-',
    // With the credentials that the environment holds. Apple takes nothing that is signed ad hoc.
    notarize: hasCertificate,
    entitlements,
    entitlementsInherit: entitlements,
    extendInfo: { NSMicrophoneUsageDescription: 'Orvane listens to the microphone you choose in Settings.' },
  },
  win: { target: { target: 'nsis', arch: processors } },
  // For this user alone: a volunteer without an administrator's password could install no update.
  nsis: { perMachine: false },
};

await buildProgram();
fetchNativePackages(nativePackages, processors);
writePackagedSettings(ROOT, settingsFolder);

const logo = join(ROOT, 'frontend/src/assets/logo.svg');
await sharp(logo, { density: 1200 }).resize(ICON_SIZE, ICON_SIZE).png().toFile(icon);

// With a feed, the packager also writes what goes into its folder. Uploading that is up to whoever keeps it.
const packagedSettings = parseEnv(readFileSync(join(settingsFolder, '.env'), 'utf8'));
const { updateFeedUrl } = readCloudSettings(packagedSettings).settings;
const publish = updateFeedUrl ? { provider: 'generic' as const, url: updateFeedUrl } : null;

await build({ projectDir: ROOT, config: { ...config, publish }, publish: 'never' });
