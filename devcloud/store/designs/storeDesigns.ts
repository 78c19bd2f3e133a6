/*
 * Works out the store's designs as plain data, once, while the module loads. StoreCatalog walks
 * through STORE_DESIGNS when it is constructed: it hands each look to setDesign, which sets the
 * layouts in it, stores the packages named in media, and puts what is left into the entry that the
 * catalogue sends. The backdrop calls inside the looks read media.json, so that file has to be
 * there before this module is imported.
 */
import type { STORE_CATEGORIES, StoreContentType } from '@cloud/store';
import { glow, sky } from '@shared/presets/builtIn/backdrops';
import { rectangleTemplate, type TypeStyle } from '@shared/presets/layouts/layoutTemplates';
import type { NodeShadow } from '@shared/presets/node';
import type { DesignLook } from './setDesign';
import { backdrop, type StoreMediaName } from './storeMedia';

/**
 * StoreCatalog takes id, name, contentType, look and media out of a design and spreads the
 * remaining fields into its entry, so a field added here goes out in the catalogue unless it is
 * taken out there too. The spread comes last: a field called version or featured would replace the
 * 1 and the false of a new entry.
 */
export interface StoreDesign {
  /**
   * Has to be unique, because the catalogue is a map by id and a second design with the same one
   * would replace the first. The preview names start with it, as in drifting-light-large.webp, so
   * it keeps to the letters, digits, underscores and hyphens that the preview route lets through.
   */
  id: string;
  /**
   * Goes into the preset as well as the entry, so a new name gives the preset another digest. It
   * also labels the action that collects the design, and two designs with one name would share a
   * single action.
   */
  name: string;
  /**
   * Only the entry has it, not the preset. New wording changes what the catalogue answers, and so
   * its ETag, while the checksum in the manifest stays the same.
   */
  description: string;
  /**
   * Decides which layouts setDesign builds: a verse becomes the category scripture, a song and a
   * slide keep their names. Where a look gives a background for each layout, its keys have to be
   * layouts of this kind, since others are not looked up.
   */
  contentType: StoreContentType;
  /**
   * Independent of contentType: light, for one, holds a song, a verse and a slide. The type
   * follows the elements of STORE_CATEGORIES, which is imported as a type only and so is not
   * loaded at run time.
   */
  category: (typeof STORE_CATEGORIES)[number];
  tags: string[];
  /** The packages that have to be installed with it. */
  media: StoreMediaName[];
  /**
   * A name that a backdrop uses here has to be in media too: the look carries only an address, and
   * the package comes from media. Backgrounds stack as written: in harvest-evening the picture
   * gets zIndex 0, the veil 1, and the layout's own nodes start at 2. An area squeezes the text
   * boxes: in SKY_AREA a box at y 0.5 with height 0.25 moves to -0.02 + 0.5 × 0.8 = 0.38 and
   * becomes 0.2 high. Font sizes follow scale alone, so 50 at 1.08 becomes 54.
   */
  look: DesignLook;
}

const font = (fontFamily: string, fontWeight: string) => ({ fontFamily, fontWeight });
/**
 * setMainNode gives it to the text nodes of the main layouts, not to pictures or shapes. The twins
 * for the stream do without it, and take STREAM_SHADOW where hasBareStream is set.
 */
const SOFT_SHADOW: NodeShadow = { color: '#000000', opacity: 0.55, radius: 18, offset: { x: 0, y: 3 } };

/**
 * Shared by Drifting Light and Embers, so a change here can give both presets a new digest. The
 * accent is also a mark: inked compares a template's fill with it, and text filled with #FFC08A
 * keeps that colour, while other text turns to the ink or, for the small print, the quiet ink.
 */
const WARM_GLOW: TypeStyle = {
  heading: font('Manrope', '800'),
  body: font('Manrope', '700'),
  accent: '#FFC08A',
  band: '#7E354B',
};

/** A veil that calms the part of a picture on which words stand. */
const veil = (direction: string, ...colors: string[]) => sky(direction, ...colors);

/** Words over a bright sky, which they share with nothing else. */
const SKY_AREA = { x: 0.03, y: -0.02, width: 0.94, height: 0.8 };

/** Made for this project. */
export const STORE_DESIGNS: readonly StoreDesign[] = [
  {
    id: 'drifting-light',
    name: 'Drifting Light',
    description:
      'Slow, warm light that never quite stands still. The words stay large and bright over it, and the loop has no visible end.',
    contentType: 'song',
    category: 'motion',
    tags: ['video', 'warm', 'worship night'],
    media: ['drifting-light'],
    look: { type: WARM_GLOW, background: [backdrop('drifting-light')], shadow: SOFT_SHADOW },
  },
  {
    id: 'morning-linen',
    name: 'Morning Linen',
    description:
      'Dark ink on warm linen, for a room full of daylight. It reads from the last row with the curtains open.',
    contentType: 'song',
    category: 'light',
    tags: ['daylight', 'bright room', 'warm'],
    media: [],
    look: {
      type: {
        heading: font('DM Serif Display', '400'),
        body: font('Source Serif Pro', '600'),
        accent: '#A8452A',
        band: '#FBF6EC',
      },
      ink: '#2A1D14',
      quietInk: '#6B5646',
      background: [
        sky('to-bottom-right', '#FFFDF8', '#F8F0E2', '#EEDFC8'),
        glow(1760, 1040, 900, '226,160,104', 0.34),
        glow(120, 20, 760, '255,255,255', 0.9),
      ],
    },
  },
  {
    id: 'plain-black',
    name: 'Plain Black',
    description:
      'White words on black and nothing else. The stream shows them without a band, straight over the camera.',
    contentType: 'song',
    category: 'minimal',
    tags: ['simple', 'high contrast', 'low light'],
    media: [],
    look: {
      type: {
        heading: font('Poppins', '700'),
        body: font('Poppins', '600'),
        accent: '#FFFFFF',
        band: '#000000',
      },
      quietInk: '#A6A6A6',
      background: [],
      hasBareStream: true,
    },
  },
  {
    id: 'harvest-evening',
    name: 'Harvest Evening',
    description:
      'The last sun over autumn hills. Made for harvest and thanksgiving, and good for any evening.',
    contentType: 'song',
    category: 'photo',
    tags: ['autumn', 'harvest', 'thanksgiving', 'evening'],
    media: ['harvest'],
    look: {
      type: {
        heading: font('Bitter', '700'),
        body: font('Bitter', '700'),
        accent: '#FFD58A',
        band: '#86391F',
      },
      background: [
        backdrop('harvest'),
        veil('to-bottom', 'rgba(48,14,8,0.42)', 'rgba(60,18,8,0.42)', 'rgba(40,12,6,0)'),
      ],
      shadow: SOFT_SHADOW,
    },
  },
  {
    id: 'sunday-bold',
    name: 'Sunday Bold',
    description:
      'Big capitals set from the left, over deep green. It carries a full room that sings out loud.',
    contentType: 'song',
    category: 'modern',
    tags: ['bold', 'green', 'capitals'],
    media: [],
    look: {
      type: {
        heading: font('League Spartan', '700'),
        body: font('League Spartan', '700'),
        accent: '#D9F26B',
        band: '#1F5C40',
      },
      quietInk: '#B9CFC2',
      isUppercase: true,
      align: 'left',
      background: [
        sky('to-bottom-right', '#17452F', '#0F3123', '#0A2119'),
        rectangleTemplate([0, 0, 28, 1080], '#D9F26B'),
        glow(1820, 60, 900, '120,190,110', 0.3),
      ],
    },
  },
  {
    id: 'open-page',
    name: 'Open Page',
    description:
      'Scripture the way a good Bible is printed: dark serifs on cream paper inside a fine red rule.',
    contentType: 'verse',
    category: 'light',
    tags: ['daylight', 'paper', 'classic'],
    media: [],
    look: {
      type: {
        heading: font('EB Garamond', '600'),
        body: font('EB Garamond', '600'),
        accent: '#97291F',
        band: '#FBF5E6',
      },
      ink: '#221A12',
      quietInk: '#6E5D49',
      scale: 1.08,
      area: { x: 0.04, y: 0.035, width: 0.92, height: 0.93 },
      background: [
        sky('to-bottom', '#FDF8EC', '#F6EDD8'),
        rectangleTemplate([44, 44, 1832, 992], 'transparent', { stroke: '#97291F', strokeWidth: 3 }),
        rectangleTemplate([58, 58, 1804, 964], 'transparent', { stroke: '#D8B48E', strokeWidth: 1 }),
      ],
    },
  },
  {
    id: 'plain-word',
    name: 'Plain Word',
    description: 'One passage, white on black, with room around it. The partner of Plain Black.',
    contentType: 'verse',
    category: 'minimal',
    tags: ['simple', 'high contrast', 'low light'],
    media: [],
    look: {
      type: {
        heading: font('Source Serif Pro', '600'),
        body: font('Source Serif Pro', '600'),
        accent: '#D9D9D9',
        band: '#000000',
      },
      quietInk: '#9A9A9A',
      align: 'left',
      background: [],
      hasBareStream: true,
    },
  },
  {
    id: 'high-country',
    name: 'High Country',
    description: '"I will lift up mine eyes unto the hills." Dark words in a pale mountain sky.',
    contentType: 'verse',
    category: 'photo',
    tags: ['mountains', 'daylight', 'psalms'],
    media: ['high-country'],
    look: {
      type: { heading: font('Lora', '700'), body: font('Lora', '600'), accent: '#1F5360', band: '#F2F6F4' },
      ink: '#12282B',
      area: SKY_AREA,
      quietInk: '#33494B',
      background: [
        backdrop('high-country'),
        veil('to-bottom', 'rgba(246,250,249,0.55)', 'rgba(246,250,247,0.55)', 'rgba(240,246,243,0)'),
      ],
    },
  },
  {
    id: 'embers',
    name: 'Embers',
    description:
      'The slow light of Drifting Light behind a passage, so that song and reading belong together.',
    contentType: 'verse',
    category: 'motion',
    tags: ['video', 'warm', 'worship night'],
    media: ['drifting-light'],
    look: { type: WARM_GLOW, background: [backdrop('drifting-light')], shadow: SOFT_SHADOW },
  },
  {
    id: 'notice-board',
    name: 'Notice Board',
    description: 'Announcements that get read: strong black type on white, with one warm block of colour.',
    contentType: 'slide',
    category: 'light',
    tags: ['announcements', 'daylight', 'bold'],
    media: [],
    look: {
      type: {
        heading: font('Archivo Black', '400'),
        body: font('Work Sans', '600'),
        accent: '#C8371B',
        band: '#FFFFFF',
      },
      ink: '#17130F',
      quietInk: '#5A524B',
      align: 'left',
      area: { x: 0.05, y: 0, width: 0.95, height: 1 },
      background: [
        sky('to-bottom-right', '#FFFFFF', '#F6F3EE'),
        rectangleTemplate([0, 0, 116, 1080], '#F2603C'),
        rectangleTemplate([0, 820, 116, 260], '#FFC14D'),
      ],
    },
  },
  {
    id: 'four-seasons',
    name: 'Four Seasons',
    description:
      'A title in spring, a quote by a summer lake, a passage in the first snow. One series, one look.',
    contentType: 'slide',
    category: 'photo',
    tags: ['sermon series', 'nature', 'daylight'],
    media: ['spring-valley', 'summer-lake', 'first-snow'],
    look: {
      type: {
        heading: font('Playfair Display', '800'),
        body: font('Figtree', '700'),
        accent: '#8A3B12',
        band: '#FBFAF4',
      },
      ink: '#14262A',
      quietInk: '#2C4145',
      area: SKY_AREA,
      background: {
        title: [
          backdrop('spring-valley'),
          veil('to-bottom', 'rgba(255,255,250,0.50)', 'rgba(255,255,250,0.30)'),
        ],
        body: [
          backdrop('spring-valley'),
          veil('to-bottom', 'rgba(255,255,250,0.66)', 'rgba(255,255,250,0.58)'),
        ],
        quote: [
          backdrop('summer-lake'),
          veil('to-bottom', 'rgba(250,255,255,0.66)', 'rgba(250,255,255,0.52)'),
        ],
        passage: [
          backdrop('first-snow'),
          veil('to-bottom', 'rgba(255,255,255,0.60)', 'rgba(255,255,255,0.40)'),
        ],
      },
    },
  },
  {
    id: 'kitchen-table',
    name: 'Kitchen Table',
    description:
      'Warm clay and round letters, for family services, small groups and everything after the service.',
    contentType: 'slide',
    category: 'modern',
    tags: ['family', 'warm', 'groups'],
    media: [],
    look: {
      type: {
        heading: font('Fredoka', '600'),
        body: font('Nunito', '700'),
        accent: '#FFE0B0',
        band: '#8C3825',
      },
      quietInk: '#F6DCCB',
      background: [
        sky('to-bottom-right', '#A94A30', '#8C3825', '#6B2A1C'),
        glow(1700, 120, 900, '255,176,110', 0.36),
        glow(60, 1120, 800, '60,14,10', 0.6),
      ],
    },
  },
];
