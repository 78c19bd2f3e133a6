/*
 * Draws the picture of a post as a JPEG by filling a template and having the app capture it. The
 * background is made ready first, then the template is built and its texts are put in, and last
 * comes the capture. `templateInputOf` is shared with the code that measures how words fit, so a
 * field added there affects both measuring and drawing.
 */
import { useAccountStore } from '@/stores/account/accountStore';
import { createRendererLogger } from '@/utils/logger';
import { buildPostTemplateAndLift } from '@/utils/sundayPosts/picture/buildPostTemplate';
import { POST_SIZES, type PostType } from '@/utils/sundayPosts/picture/postPicture';
import {
  fillPostTemplate,
  type PostTemplateInput,
  PostTextMissingError,
} from '@/utils/sundayPosts/picture/postTemplate';
import { liftFromSaved } from '@/utils/sundayPosts/picture/textLift';
import type { PostDesign } from '@/utils/sundayPosts/records/postDesign';
import type { PostPicture } from '../api/postsApi';
import {
  type BackgroundPicture,
  backgroundFor,
  ensurePostBackgrounds,
  warmBackgroundPicture,
} from '../backgrounds/postBackgrounds';
import { PostPictureError } from './PostPictureError';

const LOG_WINDOW_MS = 60_000;

export interface PictureRequest {
  type: PostType;
  design: PostDesign;
  words: string;
  /** Where the picture has a line for it. */
  churchName?: string;
}

const logger = createRendererLogger('PostPicture');

/** Draws a post's picture with the renderer of the screens. Whatever goes wrong is a `PostPictureError`. */
export async function renderPostPicture({
  type,
  design,
  words,
  churchName,
}: PictureRequest): Promise<PostPicture> {
  // A design without a background id skips the list and the download altogether.
  const background = design.backgroundId ? await readyBackground(design.backgroundId, design) : undefined;
  const { template } = buildPostTemplateAndLift(
    templateInputOf({ type, design, words, churchName }, background),
  );
  const presetData = filled(template, { words, reference: design.reference, churchName });

  const size = POST_SIZES[design.size];
  const reply = await window.appAPI
    .captureThumbnailBuffer({ presetData, ...size, format: 'jpeg' })
    .catch(() => null);
  if (!reply?.ok) throw new PostPictureError(reply?.code);
  if (reply.mimeType !== 'image/jpeg') throw new PostPictureError('capture-failed');
  // The same `size` went into the capture request, so the picture states the measurements that
  // were asked for. They are not read from the image.
  return { bytes: new Uint8Array(reply.bytes), mimeType: reply.mimeType, ...size };
}

/** What the picture of a design is built from. The editor draws the same. */
export function templateInputOf(
  { type, design, words, churchName }: PictureRequest,
  background?: BackgroundPicture,
): PostTemplateInput {
  // Read from the store at the moment of the call. If the team has no logo address, the picture is
  // built without one, even when the design asks for it.
  const logo = design.logo ? useAccountStore.getState().currentTeam?.logo?.url : undefined;
  // The spreads at the end leave out logo, background and placement entirely when there is none,
  // instead of setting them to undefined.
  return {
    type,
    size: design.size,
    look: design.look,
    position: design.position,
    side: design.wordsSide,
    textScale: design.textScale,
    font: design.font,
    wordsColour: design.wordsColour,
    lift: liftFromSaved(design),
    reference: design.reference,
    churchNameLine: design.churchNameLine,
    churchName,
    frame: design.frame,
    points: design.points,
    boldTitle: design.titleBold,
    words,
    ...(logo && { logo: { src: logo, corner: design.logoCorner } }),
    ...(background && { background }),
    ...(design.wordsAt && { placement: { words, at: design.wordsAt } }),
  };
}

function filled(...[template, texts]: Parameters<typeof fillPostTemplate>) {
  try {
    return fillPostTemplate(template, texts);
  } catch (error) {
    // A missing text gets a code of its own; any other error is passed on as it is.
    throw error instanceof PostTextMissingError ? new PostPictureError('text-missing') : error;
  }
}

async function readyBackground(backgroundId: string, { size }: PostDesign): Promise<BackgroundPicture> {
  // Has to come before the lookup, which finds a background among those that are listed.
  await ensurePostBackgrounds();
  const background = backgroundFor(backgroundId, size);
  if (!background) {
    // The key holds both reason and id, so a warning about one background does not hold back that
    // of another.
    const key = `not-listed:${backgroundId}`;
    logger.throttle(key, LOG_WINDOW_MS, 'warn', 'Post background not available', { backgroundId });
    throw new PostPictureError('capture-failed');
  }

  try {
    // Fetched ahead of the capture, so that a failed download is noticed here and no picture is
    // drawn without its background.
    await warmBackgroundPicture(background.src);
    return background;
  } catch {
    const key = `download:${backgroundId}`;
    logger.throttle(key, LOG_WINDOW_MS, 'warn', 'Post background could not be downloaded', { backgroundId });
    throw new PostPictureError('capture-failed');
  }
}
