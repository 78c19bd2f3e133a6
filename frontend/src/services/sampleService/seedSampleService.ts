/*
 * Fills the timeline of a new install once, with pictures, Bible verses and a song. It ingests the
 * bundled photos, installs the starter designs that use them, and then appends the items in the
 * order of the service. The ids of these items are recorded before the slides are prepared and the
 * timeline is saved. A failure on the way is logged and not thrown to the caller.
 */
import type { SamplePhoto } from '@shared/bridge/media';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import { timelinePersistence } from '@/services/saving/timelineSaving';
import { prepareSlides } from '@/services/startup/prepareSlides';
import { usePresetStore } from '@/stores/presets/presetStore';
import { useUnifiedStore } from '@/stores/unifiedStore';
import { createRendererLogger } from '@/utils/logger';
import { createVerseSlide } from '@/utils/timeline/createVerseSlide';
import { createMediaGroup } from '@/utils/timeline/groups/groupRecords';
import {
  SAMPLE_CLOSING_PICTURES,
  SAMPLE_MEDIA_GROUPS,
  SAMPLE_SONG,
  SAMPLE_VERSES,
  type SamplePicture,
} from './sampleContent';
import { buildStarterPresets, STARTER_SCRIPTURE_PRESET_ID, STARTER_SONG_PRESET_ID } from './starterPresets';

const logger = createRendererLogger('SampleService');

const state = useUnifiedStore.getState;
/**
 * Read anew for every insert, because the order grows with each item.
 */
const end = () => state().timeline.timelineOrder.length;

async function installStarterPresets(photos: readonly SamplePhoto[]): Promise<void> {
  const presets = usePresetStore.getState();

  for (const preset of buildStarterPresets(photos)) {
    // A design whose id is already in the catalog stays as it is, with any changes made to it.
    if (presets.catalog.some(({ id }) => id === preset.id)) continue;

    const outcome = await presets.createPreset(preset);
    if (!outcome.success)
      logger.error('Failed to create starter preset', { id: preset.id, error: outcome.error });
  }

  presets.setSongDefaultPresetId(STARTER_SONG_PRESET_ID);
  presets.setScripturePresetId(STARTER_SCRIPTURE_PRESET_ID);
}

function pictureSlides(pictures: readonly SamplePicture[], photos: readonly SamplePhoto[]): SlideV3[] {
  // A picture without a photo gives no slide instead of stopping the seed. If one of the three
  // 'Start here' pictures is missing, the group is made with two.
  return pictures.flatMap(({ file, title }): SlideV3[] => {
    const photo = photos.find((candidate) => candidate.file === file);
    if (!photo) {
      logger.warn('Sample service: bundled images missing from ingest result', { file });
      return [];
    }

    const { mediaId, relPath, mediaType } = photo;
    return [
      {
        id: crypto.randomUUID(),
        kind: 'media',
        presetId: MEDIA_PASSTHROUGH_PRESET_ID,
        title,
        mediaId,
        relPath,
        mediaType,
      },
    ];
  });
}

async function insertSampleItems(photos: readonly SamplePhoto[]): Promise<void> {
  const { timeline } = state();

  for (const { title, pictures } of SAMPLE_MEDIA_GROUPS) {
    const slides = pictureSlides(pictures, photos);
    // Leaves out a group whose pictures are all missing, rather than showing an empty one.
    if (slides.length > 0)
      timeline.insertGroupWithChildren(createMediaGroup(title, slides.length), slides, end());
  }

  for (const verse of SAMPLE_VERSES) {
    timeline.insertSlide(
      createVerseSlide({ ...verse, version: 'KJV', presetId: STARTER_SCRIPTURE_PRESET_ID }),
      end(),
    );
  }

  const { verses, ...credits } = SAMPLE_SONG;
  // The index starts at 0 and the numbers at 1, so the first verse gets the id
  // sample-amazing-grace-v1 and section number 1.
  const slides = verses.map((lines, index) => ({
    id: `sample-amazing-grace-v${index + 1}`,
    section: 'verse' as const,
    sectionNumber: index + 1,
    lines,
  }));
  // Awaited so that the song is in the timeline before the closing pictures ask where the end is.
  await timeline.createSongGroup({ ...credits, slides, presetId: STARTER_SONG_PRESET_ID }, end());

  for (const slide of pictureSlides(SAMPLE_CLOSING_PICTURES, photos)) timeline.insertSlide(slide, end());
}

async function isFirstRun(): Promise<boolean> {
  try {
    return (await window.appAPI.app.resolveFirstRun()).fresh;
  } catch (error) {
    logger.error('Could not resolve first-run status; skipping the sample service', error);
    // Without an answer the install counts as used, so that samples are not mixed into a service
    // that may already exist.
    return false;
  }
}

/** Gives a new install something to present. Tried once ever: a service that was emptied stays empty. */
export async function seedSampleServiceOnFirstRun(): Promise<void> {
  const { settings } = state();
  if (!(await isFirstRun()) || settings.guides.sampleServiceSeededAt) return;
  // Marked before the work begins. An attempt that fails halfway is therefore not repeated, and
  // cannot add the same items twice.
  settings.markSampleServiceSeeded();

  try {
    const ingest = await window.appAPI.sampleService.ingest();
    if (!ingest.success) return logger.error('Sample service: ingest failed', ingest.error);

    await state().media.loadFromDisk();
    // The designs come before the items, since the verse and song slides refer to them by id.
    await installStarterPresets(ingest.items);
    await insertSampleItems(ingest.items);
    // Taken after the last insert, as a copy of the whole order. An id missing from this list
    // would look like the church's own item when hasOwnItems compares against it.
    settings.recordSampleServiceItemIds([...state().timeline.timelineOrder]);

    await prepareSlides();
    await timelinePersistence.flushNow();
  } catch (error) {
    logger.error('Sample service seed failed', error);
  }
}
