import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { NodeTemplate } from '@shared/presets/layouts/layoutTemplates';

/** What `npm run store-designs` makes: the packages, the previews, and the list of the packages' media ids. */
export const STORE_FILES = join(import.meta.dirname, '..', 'files');

/** The pictures that the designs are set over, and the one video. */
export const STORE_MEDIA_NAMES = [
  'drifting-light',
  'harvest',
  'high-country',
  'first-snow',
  'spring-valley',
  'summer-lake',
] as const;
export type StoreMediaName = (typeof STORE_MEDIA_NAMES)[number];

/** The id that every media library gives the item. */
export function storeMediaIdOf(name: StoreMediaName): string {
  const mediaIds: Record<StoreMediaName, string> = JSON.parse(
    readFileSync(join(STORE_FILES, 'media.json'), 'utf8'),
  );
  return mediaIds[name];
}

export const storeMediaKindOf = (name: StoreMediaName): 'video' | 'image' =>
  name === 'drifting-light' ? 'video' : 'image';
export const packageNameOf = (name: StoreMediaName) =>
  `${name}.${storeMediaKindOf(name) === 'video' ? 'ovv' : 'ovi'}`;

/** The host only names the file: a program installs the package in its place, and never asks for this address. */
const addressOf = (name: StoreMediaName, file: string) =>
  `https://store.example/media/${storeMediaIdOf(name)}/${file}`;

/** A picture or a video that fills the canvas. */
export function backdrop(name: StoreMediaName): NodeTemplate {
  const canvas = { x: 0, y: 0, width: 1, height: 1, fit: 'cover' } as const;
  if (storeMediaKindOf(name) === 'image')
    return { ...canvas, type: 'image', src: addressOf(name, 'original.jpg') };

  return {
    ...canvas,
    type: 'video',
    videoSrc: addressOf(name, 'original.mp4'),
    poster: addressOf(name, 'poster.webp'),
    autoLoop: true,
    muted: true,
  };
}
