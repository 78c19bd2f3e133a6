import { errorName } from '@shared/utils/errorName';
import { withTimeout } from '@shared/utils/withTimeout';
import { usePostBackgroundsStore } from '@/stores/sundayPosts/postBackgroundsStore';
import { checkConnectivity } from '@/stores/workspace/onlineStatusStore';
import { createRendererLogger } from '@/utils/logger';
import { type BackgroundLabelSet, parseBackgroundTags } from '@/utils/sundayPosts/picture/backgroundLabels';
import type { ManifestBackground, ManifestStyle } from '@/utils/sundayPosts/picture/backgroundsManifest';
import type { PostSizeId } from '@/utils/sundayPosts/picture/postPicture';
import { createManifestLoader } from './createManifestLoader';

const FETCH_TIMEOUT_MS = 20_000;

/** A picture of a background in one size. */
export type BackgroundPicture = ManifestBackground['files'][PostSizeId] & { src: string };

export interface PostBackground {
  id: string;
  photoId: string;
  family: string;
  labels: BackgroundLabelSet;
  pictures: Record<PostSizeId, BackgroundPicture>;
}

const logger = createRendererLogger('PostBackgrounds');
const folder = () => window.appAPI.cloudSettings?.postBackgroundsUrl;

/** Sees that the list of backgrounds is as fresh as it can be. Never rejects. */
export const ensurePostBackgrounds = createManifestLoader({
  now: Date.now,
  isOnline: async () => folder() !== undefined && (await checkConnectivity()),
  async fetchManifest() {
    const response = await fetch(`${folder()}/manifest.json`, {
      signal: AbortSignal.timeout(FETCH_TIMEOUT_MS),
    });
    if (!response.ok) throw new Error(`The manifest was answered with ${response.status}`);
    return response.json();
  },
  apply: (manifest) => usePostBackgroundsStore.setState(manifest, true),
});

function pictureOf({ files }: ManifestBackground, size: PostSizeId): BackgroundPicture {
  return { ...files[size], src: `${folder()}/${files[size].path}` };
}

/** All backgrounds but those whose season is not known: they would stand out at the wrong time. */
export function listPostBackgrounds(): PostBackground[] {
  return usePostBackgroundsStore.getState().backgrounds.flatMap((background) => {
    const { id, family, tags } = background;
    const { labels, unusableTags } = parseBackgroundTags(tags);
    if (unusableTags.length > 0) {
      const message = 'Post background has tags that cannot be used';
      logger.once(`unusable-tags-${id}`, 'warn', message, { id, tags: unusableTags });
    }
    if (unusableTags.some((tag) => tag.startsWith('season:'))) return [];

    const pictures = {
      square: pictureOf(background, 'square'),
      tall: pictureOf(background, 'tall'),
      story: pictureOf(background, 'story'),
    };
    return { id, photoId: id, family, labels, pictures };
  });
}

/** Undefined for a background that is no longer there. */
export function backgroundFor(backgroundId: string, size: PostSizeId): BackgroundPicture | undefined {
  const found = usePostBackgroundsStore.getState().backgrounds.find(({ id }) => id === backgroundId);
  return found && pictureOf(found, size);
}

/** Loads a picture, so that it can be drawn at once. Rejects when it cannot be had in time. */
export async function warmBackgroundPicture(src: string, limitMs = FETCH_TIMEOUT_MS): Promise<void> {
  const image = new Image();
  image.src = src;
  try {
    await withTimeout(image.decode(), limitMs);
  } catch (error) {
    image.src = '';
    throw new Error(`The background picture is not ready: ${errorName(error)}`);
  }
}

/** A look for a whole picture: a group of backgrounds, and the lettering that goes with them. */
export type PostStyle = ManifestStyle & { backgroundIds: string[] };

export function listPostStyles(): PostStyle[] {
  const { backgrounds, styles = [] } = usePostBackgroundsStore.getState();
  return styles.map((style) => ({
    ...style,
    backgroundIds: backgrounds.filter((background) => background.style === style.key).map(({ id }) => id),
  }));
}

export function styleKeyOf(backgroundId: string | null): string | undefined {
  return usePostBackgroundsStore.getState().backgrounds.find(({ id }) => id === backgroundId)?.style;
}

/** The background after this one in its style, and after the last the first. */
export function nextBackgroundIn(
  { backgroundIds }: PostStyle,
  backgroundId: string | null,
): string | undefined {
  const position = backgroundIds.indexOf(backgroundId ?? '');
  return backgroundIds[(position + 1) % backgroundIds.length];
}
