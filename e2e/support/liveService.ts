/*
 * Prepares what a test shows live: a data folder, song designs, imported media and a service made
 * of slides. Designs and media go through the app's own page interfaces, while the service is put
 * straight into the page's store. A slide refers to its design by id and to its media by the path
 * that the import answers, so those come first, and a new design also needs a reload before the
 * service is set.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import type { PresetDocument } from '@shared/presets/document';
import type { PresetNode } from '@shared/presets/node';
import type { GroupV3 } from '@shared/timeline/group';
import { MEDIA_PASSTHROUGH_PRESET_ID, type SlideV3 } from '@shared/timeline/slide';
import type {} from '@/stores/unifiedStore';
import type { App } from '../harness/App';

const FULL_CANVAS = { x: 0, y: 0, width: 1, height: 1, zIndex: 0 };

/** Before the launch: makes the data folder look like that of an earlier install. */
export function skipSampleService({ dataFolder }: App): void {
  mkdirSync(dataFolder, { recursive: true });
  writeFileSync(join(dataFolder, 'install-marker.json'), '{}');
}

/** Saves a song design of white words over a colour or a library file. The page lists it at its next load. */
export async function saveSongPreset(page: Page, id: string, background: Partial<PresetNode>) {
  // One node serves both layouts. The livestream layout holds these words alone, without the
  // background.
  const words: PresetNode = {
    id: 'words',
    type: 'text',
    role: 'song-lyrics',
    ...{ x: 0.1, y: 0.2, width: 0.8, height: 0.6, zIndex: 200 },
    ...{ fontFamily: 'Montserrat', fontSize: 96, fontWeight: 700, fill: '#FFFFFF' },
    ...{ align: 'center', verticalAlign: 'middle', resizeMode: 'fixed' },
  };
  // The background's own fields come last and so win over the full-canvas box. Its zIndex of 0
  // keeps it beneath the words at 200.
  const nodes: PresetNode[] = [
    { id: 'background', type: background.videoSrc ? 'video' : 'shape', ...FULL_CANVAS, ...background },
    words,
  ];
  const layouts = { lyrics: { mainNodes: nodes }, 'lyrics-livestream': { mainNodes: [words] } };
  const preset: PresetDocument = {
    id,
    name: id,
    category: 'song',
    canvasBackground: '#000000',
    nodes,
    layouts,
  };

  // A refused save comes back as a reply and does not throw, so it is turned into an error here.
  const reply = await page.evaluate((document) => window.appAPI.presets.save(document), preset);
  if (!reply.success) throw new Error(reply.error);
}

/** Answers the file's path in the library. */
export function importMedia(page: Page, path: string): Promise<string> {
  return page.evaluate(async (file) => {
    const item = await window.mediaAPI.importMedia(file);
    // A failed import answers an object with an error in place of a path.
    if (!('relPath' in item)) throw new Error(item.error);
    return item.relPath;
  }, path);
}

export function lyricSlide(text: string, presetId: string): SlideV3 {
  return {
    id: crypto.randomUUID(),
    kind: 'songLyrics',
    presetId,
    layout: 'lyrics',
    content: text,
    payload: { type: 'song', layout: 'lyrics', fields: [{ role: 'song-lyrics', text }] },
    metadata: { sectionLabel: 'Verse 1' },
  };
}

export function photoSlide(relPath: string): SlideV3 {
  return {
    id: crypto.randomUUID(),
    kind: 'media',
    presetId: MEDIA_PASSTHROUGH_PRESET_ID,
    mediaType: 'photo',
    relPath,
  };
}

export function videoSlide(relPath: string): SlideV3 {
  // Builds on a fresh photo slide, so each call gets an id of its own and the same file can appear
  // twice in a service.
  return { ...photoSlide(relPath), mediaType: 'video' };
}

/** Replaces the service by one open song of these slides, if there are any, followed by loose ones. */
export async function setService(page: Page, song: SlideV3[], loose: SlideV3[] = []): Promise<void> {
  const group: GroupV3 = {
    id: crypto.randomUUID(),
    type: 'GROUP',
    kind: 'SONG',
    title: 'Amazing Grace',
    presetId: song[0]?.presetId ?? 'SONG',
    childIds: song.map(({ id }) => id),
    totalSlides: song.length,
    isExpanded: true,
    renderChildren: true,
    animationPhase: 'expanded',
  };
  // Song slides point to their group and count from 0, while loose slides are passed on without a
  // parent.
  const slides = [
    ...song.map((slide, slideIndex) => ({ ...slide, parentId: group.id, slideIndex })),
    ...loose,
  ];
  // An empty song leaves the group out, so no group without children reaches the timeline.
  const groups = song.length > 0 ? [group] : [];
  // Lists only the top level: two song slides and one loose slide make three slides but two
  // entries here, the group's id and the loose slide's.
  const timelineOrder = [...groups, ...loose].map(({ id }) => id);

  await page.evaluate(
    ({ groups, slides, timelineOrder }) => {
      const { timeline, navigation } = __unifiedStore();

      timeline.replaceTimeline({
        timelineOrder,
        groups: new Map(groups.map((each) => [each.id, each])),
        slides: new Map(slides.map((slide) => [slide.id, slide])),
      });
      // The replaced service's slides are gone, so none of them may remain the current one.
      navigation.setCurrentKey(null);
    },
    { groups, slides, timelineOrder },
  );
}
