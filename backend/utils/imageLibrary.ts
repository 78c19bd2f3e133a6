import type sharp from 'sharp';

/** The image library is a large native module, so it loads at the first image operation, not at start. */
export async function getImageLibrary(): Promise<typeof sharp> {
  return (await import('sharp')).default;
}
