import type { App } from '../../e2e/harness/App';
import { TestMedia } from '../../e2e/harness/testMedia';
import {
  importMedia,
  lyricSlide,
  photoSlide,
  saveSongPreset,
  setService,
} from '../../e2e/support/liveService';
import { importPhotos } from '../live/photos';

const DESIGNS = ['plain', 'waves', 'clouds'];
const SLIDES_PER_DESIGN = 4;
const CAMERA_PHOTOS = 4;

/** The page lists the designs at its next load. */
export async function saveDesigns({ page, home }: App): Promise<void> {
  const media = new TestMedia(home.path);
  await saveSongPreset(page, 'plain', { fill: '#14213D' });

  for (const [name, seconds] of Object.entries({ waves: 3, clouds: 20 })) {
    const file = await media.video(`${name}.mp4`, { seconds, width: 320, height: 180 });
    await saveSongPreset(page, name, { videoSrc: await importMedia(page, file) });
  }
}

/**
 * Lyrics over a colour and over two videos, the verses and photos of the sample service, and photos from a camera.
 * Answers the number of slides.
 */
export async function setMixedService(app: App): Promise<number> {
  const { page } = app;
  const lyrics = DESIGNS.flatMap((design) =>
    Array.from({ length: SLIDES_PER_DESIGN }, (_, index) =>
      lyricSlide(`Line ${index + 1}\nsung over ${design}`, design),
    ),
  );

  const sample = await page.evaluate(() => [...__unifiedStore().timeline.slides.values()]);
  const loose = (['verse', 'media'] as const).flatMap((kind) => {
    const slides = sample.filter((slide) => slide.kind === kind);
    if (slides.length === 0) throw new Error(`The sample service has no ${kind} slide`);
    return slides.slice(0, SLIDES_PER_DESIGN).map(({ parentId, slideIndex, ...slide }) => slide);
  });

  const photos = (await importPhotos(app, CAMERA_PHOTOS)).map(photoSlide);

  await setService(page, lyrics, [...loose, ...photos]);
  return lyrics.length + loose.length + photos.length;
}
