/*
 * Makes the media packages behind the store's designs and keeps `media.json`, which maps each
 * medium's name to its id. A medium is painted only if its package file is absent; the others keep
 * the entry they had. To have one made again, delete its package. Each is painted into a temporary
 * folder, described by a manifest and packed.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hashFileSha256 } from '@backend/services/media/item/hashFileSha256';
import { writePackageFile } from '@backend/services/media/packages/writePackageFile';
import {
  packageNameOf,
  STORE_FILES,
  STORE_MEDIA_NAMES,
  type StoreMediaName,
} from '@devcloud/store/designs/storeMedia';
import { type Browser, chromium } from '@playwright/test';
import { freshNormalizeBlock, type ManifestVideo, type MediaItemManifest } from '@shared/media/manifest';
import { findBrowser } from '@shell/chromium/browser/findBrowser';
import { filmLight, LOOP, paintPicture } from './paintMedia';
import { SCENES } from './scenes';

const MEDIA_IDS = join(STORE_FILES, 'media.json');

/**
 * Eight bits, no sound and no transparency follow from how `filmLight` encodes still frames, so a
 * change there must be repeated here.
 */
const LOOP_VIDEO: ManifestVideo = {
  ...LOOP,
  codec: 'h264',
  bitDepth: 8,
  bitrateBps: 0,
  audioCodec: null,
  hdr: false,
  alpha: false,
  normalize: freshNormalizeBlock('done'),
};

/** Paints one item and packs it. Answers the id that every media library will give it. */
async function makePackage(browser: Browser, name: StoreMediaName): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'store-media-'));
  const scene = SCENES[name];

  try {
    // Whatever has no entry in `SCENES` is filmed as the light loop, so a new picture needs its
    // scene first.
    if (scene) await paintPicture(browser, scene, folder);
    else await filmLight(browser, folder);

    const part = (file: string) => ({ file, bytes: 0, sha256: null });
    const item: MediaItemManifest = {
      schemaVersion: 1,
      name: scene ? `${name}.jpg` : `${name}.mp4`,
      parts: scene
        ? { master: part('original.jpg') }
        : { master: part('original.mp4'), proxy720: part('proxy720.mp4') },
      video: scene ? undefined : LOOP_VIDEO,
    };
    const path = join(STORE_FILES, packageNameOf(name));
    rmSync(path, { force: true });
    await writePackageFile(folder, item, path, '1.0.0');

    // The id is the first 16 characters of the master's hash, so repainting with other bytes
    // changes it. The hash must be awaited here, because `finally` deletes the folder.
    return (await hashFileSha256(join(folder, item.parts.master.file))).slice(0, 16);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Makes the packages that are missing. */
export async function makePackages(): Promise<void> {
  const mediaIds: Record<string, string> = JSON.parse(readFileSync(MEDIA_IDS, 'utf8'));
  // The flag lets WebGL run in software on a machine without a usable graphics card; `filmLight`
  // draws with WebGL.
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--enable-unsafe-swiftshader'],
  });

  for (const name of STORE_MEDIA_NAMES) {
    if (!existsSync(join(STORE_FILES, packageNameOf(name))))
      mediaIds[name] = await makePackage(browser, name);
  }
  await browser.close();
  writeFileSync(MEDIA_IDS, `${JSON.stringify(mediaIds, null, 2)}\n`);
}
