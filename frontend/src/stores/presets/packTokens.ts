import type { PresetDocument } from '@shared/presets/document';
import type { PackTokens, PresetPack } from '@shared/presets/packs/presetPack';

type PackMember = Pick<PresetDocument, 'packMembership'> | null | undefined;

let readPacks: () => readonly PresetPack[] = () => [];

/** The store hands its packs over, because its own slices merge slides and so cannot be imported here. */
export function registerPackSource(source: () => readonly PresetPack[]): void {
  readPacks = source;
}

function packOf(preset: PackMember): PresetPack | undefined {
  const packId = preset?.packMembership?.packId;
  return packId ? readPacks().find((pack) => pack.id === packId) : undefined;
}

export function getPackTokens(preset: PackMember): PackTokens | null {
  return packOf(preset)?.tokens ?? null;
}

/** The preset that the stream shows in place of this one, when its pack has one. */
export function getStreamVariantId(preset: PackMember): string | undefined {
  return packOf(preset)?.variants?.stream;
}
