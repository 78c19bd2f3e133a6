import { extOf } from '@shared/media/extensions';
import {
  type ManifestPart,
  type ManifestPartKind,
  type MediaItemManifest,
  playsEverywhere,
} from '@shared/media/manifest';
import { errorCode } from '@shared/utils/errorName';

// The layout of a package is described in docs/media-library.md.

export const MIMETYPE_ENTRY = 'mimetype';
export const MANIFEST_ENTRY = 'manifest.json';
export const MAX_PART_BYTES = 4 * 1024 ** 3;

const PART_KINDS: readonly ManifestPartKind[] = ['master', 'proxy720', 'poster'];

type PackageErrorCode =
  | 'bad-archive'
  | 'bad-entry'
  | 'part-too-large'
  | 'bad-manifest'
  | 'bad-mimetype'
  | 'part-mismatch'
  | 'sniff-mismatch'
  | 'not-settled'
  | 'missing-part'
  | 'io';

/** Its message never holds a path, nor anything from the file. */
export class PackageFileError extends Error {
  override readonly name = 'PackageFileError';

  constructor(
    readonly code: PackageErrorCode,
    detail?: string,
  ) {
    super(detail ? `${code}: ${detail}` : code);
  }
}

/** The file system's own message holds the user's account name, so only its code is carried on. */
export function throwAsPackageIoError(error: unknown): never {
  const code = errorCode(error);

  throw error instanceof PackageFileError || code === 'unknown' ? error : new PackageFileError('io', code);
}

export function packageKindOf({ video }: MediaItemManifest) {
  return video
    ? { extension: 'ovv', mimetype: 'application/vnd.orvane.video', label: 'Orvane video package' }
    : { extension: 'ovi', mimetype: 'application/vnd.orvane.image', label: 'Orvane image package' };
}

export function partsOf({ parts }: MediaItemManifest): (ManifestPart & { kind: ManifestPartKind })[] {
  return PART_KINDS.flatMap((kind) => (parts[kind] ? [{ ...parts[kind], kind }] : []));
}

export function partEntryName({ file, sha256 }: ManifestPart): string {
  return `parts/${sha256}.${extOf(file)}`;
}

/** A photo, or a video in a form that plays everywhere. */
export function isReadyToTravel({ video }: MediaItemManifest): boolean {
  return !video || playsEverywhere(video.normalize.state);
}
