/*
 * Checks which files a service needs once the designs behind its slides are counted too. Designs
 * are saved both as files and as rows, a timeline points at them, and the expected lists fix both
 * the choice and the order of the ids.
 */
import { presetLibraryIn } from '@backend/db/presetDb/testing/presetLibraryIn';
import { indexNewItem } from '@backend/services/media/item/indexNewItem';
import { testLibrary } from '@backend/services/media/testing/testLibrary';
import { timelineOf } from '@shared/timeline/testing/timelineOf';
import { expect, it } from 'vitest';
import { DesignMedia } from './DesignMedia';
import { serviceMediaIds } from './pinnedMedia';

const image = (id: string, fields = {}) => ({
  type: 'image',
  src: `media-library/${id}/original.jpg`,
  ...fields,
});
const adjust = { src: 'media-library/palms/original.jpg', brightness: 0.5 };

it('counts the photos of the designs behind the slides, as far as the church can have them', async () => {
  const media = testLibrary();
  const presets = presetLibraryIn(media.userData);
  await presets.initialize();
  const save = async (id: string, document: object, storeId?: string) => {
    await presets.files.writePresetFile(id, { name: id, ...document });
    presets.rows.upsertMetadata(id, { name: id, ...document }, { storeId });
  };
  presets.packs.bulkUpsertPresetPacks([
    { id: 'pack', name: 'Pack', tokens: {}, variants: { stream: 'lower-third' } },
  ]);
  // This design names no stripe itself. It reaches the lower-third, and with it that photo, only
  // through the pack's stream variant.
  await save('easter', {
    layouts: [{ nodes: [image('cross'), image('meadow')] }],
    packMembership: { packId: 'pack' },
  });
  await save('lower-third', { nodes: [image('stripe')] });
  // Both are edited copies of palms, but the lookup below calls only in-cloud present. The
  // made-here copy is therefore left out, while the original palms is counted.
  await save('edits', { nodes: [image('in-cloud', { adjust }), image('made-here', { adjust })] });
  await save('bought', { nodes: [image('bought')] }, 'bought');
  await save('unused', { nodes: [image('unused')] });
  media.putItem('meadow', 'original.jpg', { origin: 'sample' });
  await indexNewItem(media, 'meadow');

  const designs = new DesignMedia(presets, media.index, (id) => (id === 'in-cloud' ? 'present' : 'absent'));
  const timeline = timelineOf('photo Song[verse,chorus] text bought gone', {
    slides: {
      photo: { kind: 'media', mediaId: 'lilies', presetId: 'unused' },
      verse: { kind: 'songLyrics', presetId: 'easter' },
      chorus: { kind: 'songLyrics', presetId: 'easter' },
      text: { presetId: 'edits' },
      bought: { presetId: 'bought' },
      gone: { presetId: 'gone' },
    },
  });
  const count = () => serviceMediaIds(timeline, designs.readerForService());
  // The photo slide adds lilies but not its design's photo, and chorus repeats verse without
  // adding anything. Missing as well are meadow, indexed as a sample, and the photo of the design
  // with a store id.
  expect(count()).toEqual(['lilies', 'cross', 'stripe', 'in-cloud', 'palms']);

  await save('lower-third', { nodes: [image('line')] });
  designs.defaults = { ...designs.defaults, slideDefaultPresetId: 'plain' };
  await save('plain', { nodes: [image('paper')] });
  // Each count takes a new reader, so it sees the changes made since the last one: line replaces
  // stripe, and paper from the new default design joins at the end.
  expect(count()).toEqual(['lilies', 'cross', 'line', 'in-cloud', 'palms', 'paper']);
});
