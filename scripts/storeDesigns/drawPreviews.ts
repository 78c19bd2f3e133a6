/*
 * Shows the store's designs in the running program and photographs the projector's output as WebP
 * stills, adding a short film for designs of the motion category. Media packages and presets go
 * into the app's data folder before launch; then each chosen layout becomes a slide with sample
 * words, is presented on both outputs and captured. The old previews are deleted first, so a run
 * that fails midway leaves an incomplete set. It needs ffmpeg on the path, and the media packages
 * must already lie in the store's folder.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { importPackageFile } from '@backend/services/media/packages/importPackageFile';
import { setDesign } from '@devcloud/store/designs/setDesign';
import { STORE_DESIGNS, type StoreDesign } from '@devcloud/store/designs/storeDesigns';
import {
  packageNameOf,
  STORE_FILES,
  STORE_MEDIA_NAMES,
  storeMediaIdOf,
  storeMediaKindOf,
} from '@devcloud/store/designs/storeMedia';
import type { Page } from '@playwright/test';
import { libraryRelPath, MEDIA_LIBRARY_DIRNAME } from '@shared/media/libraryLayout';
import { isLivestreamLayout } from '@shared/presets/layouts/layoutIds';
import { SAMPLE_CONTENT } from '@shared/presets/roles/sampleContent';
import type { TextRole } from '@shared/presets/roles/textRole';
import { rewriteStorePresetMediaRefs } from '@shared/store/presetMediaRefs';
import type { SlideV3 } from '@shared/timeline/slide';
import sharp from 'sharp';
import { App } from '../../e2e/harness/App';
import { LAPTOP, PROJECTOR } from '../../e2e/harness/displays';
import { openOutputs, STREAM_FEED, shownLayer } from '../../e2e/support/live';
import { setService, skipSampleService } from '../../e2e/support/liveService';

const PREVIEWS = join(STORE_FILES, 'previews');
/**
 * Each key is put between a design's id and `.webp`, so an id of `dawn` gives `dawn.webp`, 640
 * wide, and `dawn-large.webp`, 1280 wide.
 */
const WIDTHS = { '': 640, '-large': 1280 };
/** Long enough for fonts, pictures and fades. */
const SETTLE_MS = 2500;

const WORDS: Partial<Record<TextRole, string>> = {
  'song-lyrics': SAMPLE_CONTENT.lyrics,
  'song-title': 'Amazing Grace',
  'song-copyright': 'John Newton, 1779. Public domain.',
  'song-number': 'Hymn 42',
  verse: SAMPLE_CONTENT.verse,
  'verse-address': SAMPLE_CONTENT.reference,
  'verse-version': 'KJV',
  'passage-text': SAMPLE_CONTENT.verse,
  'passage-address': SAMPLE_CONTENT.reference,
  'slide-title': 'Welcome home',
  'slide-subtitle': 'Sunday, half past ten',
  'slide-body': 'Coffee in the hall\nYouth meet on Friday at seven\nChoir practice moves to Thursday',
  'slide-quote': SAMPLE_CONTENT.quote,
};

/** The layout that shows a design best. */
const SHOWN_LAYOUT = { song: 'lyrics', verse: 'verse', slide: 'title' } as const;
const SLIDE_KIND = { song: 'songLyrics', verse: 'verse', slide: 'slide' } as const;

/** Puts a design into the library as an install would. */
function addPreset(app: App, { id, name, contentType, look }: StoreDesign): void {
  // Gives the path in the library for each store medium, from which the preset's media references
  // are rewritten. The master's name must be the one that `makePackage` puts in its manifest:
  // `original.mp4` for a video, `original.jpg` for a picture.
  const items = new Map(
    STORE_MEDIA_NAMES.map((medium) => {
      const mediaId = storeMediaIdOf(medium);
      const master = storeMediaKindOf(medium) === 'video' ? 'original.mp4' : 'original.jpg';
      return [mediaId, { relPath: libraryRelPath(mediaId, master) }];
    }),
  );
  const { preset } = rewriteStorePresetMediaRefs({ ...setDesign(id, name, contentType, look) }, items);
  mkdirSync(join(app.dataFolder, 'presets'), { recursive: true });
  writeFileSync(join(app.dataFolder, 'presets', `${id}.json`), JSON.stringify(preset));
}

function slideOf({ id, name, contentType, look }: StoreDesign, layout: string): SlideV3 {
  const nodes = setDesign(id, name, contentType, look).layouts?.[layout]?.mainNodes ?? [];
  // A node without a role, or with a role that `WORDS` does not list, gets no field. A layout that
  // the design lacks gives a slide without fields instead of an error.
  const fields = nodes.flatMap(({ role }) => (role && WORDS[role] ? [{ role, text: WORDS[role] }] : []));

  // `presetId` must be the id under which `addPreset` wrote the design, which is why a bare copy
  // brings its own. Only the layout `song-title` has a kind of its own; the others follow the
  // content type.
  return {
    id: `${id}-${layout}`,
    kind: layout === 'song-title' ? 'songTitle' : SLIDE_KIND[contentType],
    presetId: id,
    layout,
    payload: { type: contentType, layout, fields },
  };
}

async function present(app: App, screens: readonly Page[], slide: SlideV3): Promise<void> {
  await setService(app.page, [slide]);
  await app.page.keyboard.press('Space');
  // The stream may leave small things out, but never the longest text.
  const texts = slide.payload?.fields.map(({ text }) => text) ?? [];
  // Only the first line of the longest text is waited for. Of "Welcome home" and "Sunday, half
  // past ten" that is the second, with 21 characters against 12.
  const [words = ''] = texts.toSorted((a, b) => b.length - a.length)[0]?.split('\n') ?? [];
  for (const screen of screens) await shownLayer(screen).getByText(words).first().waitFor();
  await app.page.waitForTimeout(SETTLE_MS);
}

/** Lays white words on black over the video. */
function filmClip(app: App, id: string, words: string): void {
  // The background is this one video whatever design is passed, and it comes from the app's
  // library, so the packages must have been imported and the app not yet disposed of.
  const video = join(app.dataFolder, MEDIA_LIBRARY_DIRNAME, storeMediaIdOf('drifting-light'), 'proxy720.mp4');
  const size = 'scale=960:540,format=gbrp';
  // Screen blending leaves the video as it is where the words' picture is black, and turns white
  // where that is white. Both inputs need the same size and format to be blended, and RGB keeps
  // the colours from shifting. The result goes back to yuv420p, which players commonly expect.
  const blend = `[0:v]${size}[light];[1:v]${size}[words];[light][words]blend=all_mode=screen,format=yuv420p`;
  const encoding = ['-c:v', 'libx264', '-crf', '27', '-movflags', '+faststart'];

  // The words are a single picture, whose last frame the blend repeats, so the clip runs as long
  // as the video. The call blocks until ffmpeg ends and throws if it fails.
  execFileSync('ffmpeg', [
    ...['-v', 'error', '-y', '-i', video, '-i', words, '-filter_complex', blend],
    ...[...encoding, join(PREVIEWS, `${id}.mp4`)],
  ]);
}

/** Has the program show each design. `sheetFolder` gets every layout, with what the stream shows, to look them over. */
export async function drawPreviews(sheetFolder?: string): Promise<void> {
  const app = new App([LAPTOP, PROJECTOR, STREAM_FEED]);
  const root = join(app.dataFolder, MEDIA_LIBRARY_DIRNAME);
  // The same design without a background, which leaves its words on black for `filmClip`. Its own
  // id keeps it from overwriting the full design in the library.
  const bare = (design: StoreDesign) => ({
    ...design,
    id: `${design.id}-words`,
    look: { ...design.look, background: [] },
  });

  skipSampleService(app);
  mkdirSync(root, { recursive: true });
  for (const name of STORE_MEDIA_NAMES) {
    const options = { origin: 'store', trustNormalizeState: true } as const;
    await importPackageFile({ root, index: null }, join(STORE_FILES, packageNameOf(name)), options);
  }
  for (const design of STORE_DESIGNS) {
    addPreset(app, design);
    addPreset(app, bare(design));
  }
  // Emptying the folder also removes the previews of designs that are no longer in the list.
  rmSync(PREVIEWS, { recursive: true, force: true });
  mkdirSync(PREVIEWS, { recursive: true });

  try {
    await app.launch();
    const screens = await openOutputs(app, ['MAIN', 'STREAM']);
    const [main, stream] = screens;

    for (const design of STORE_DESIGNS) {
      const { id, name, contentType, look } = design;
      const shown = SHOWN_LAYOUT[contentType];
      const layouts = Object.keys(setDesign(id, name, contentType, look).layouts ?? {});

      for (const layout of layouts.filter((layout) => !isLivestreamLayout(layout))) {
        // Without a sheet folder just one layout of each design is presented, which spares the
        // settling time of the others.
        if (!sheetFolder && layout !== shown) continue;
        await present(app, screens, slideOf(design, layout));
        // This one capture serves the sheet and both preview widths, so they show the same moment.
        const still = await main.screenshot();
        if (sheetFolder) {
          await sharp(still)
            .resize({ width: 960 })
            .toFile(join(sheetFolder, `${id}.${layout}.png`));
          await stream.screenshot({ path: join(sheetFolder, `${id}.${layout}.stream.png`) });
        }
        if (layout !== shown) continue;

        for (const [ending, width] of Object.entries(WIDTHS)) {
          const file = join(PREVIEWS, `${id}${ending}.webp`);
          await sharp(still).resize({ width }).webp({ quality: 84 }).toFile(file);
        }
      }
      if (design.category !== 'motion') continue;

      await present(app, screens, slideOf(bare(design), shown));
      // Every motion design overwrites this picture. That works because `filmClip` has finished
      // with it before the next design is presented.
      const words = join(app.home.path, 'words.png');
      await main.screenshot({ path: words });
      filmClip(app, id, words);
    }
  } finally {
    await app.dispose();
  }
}
