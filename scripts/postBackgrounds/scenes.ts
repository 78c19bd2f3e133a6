/*
 * Holds the backgrounds as plain data, from which paintBackgrounds makes the pictures and their
 * manifest. Each style starts from a base scene; an entry uses one as it is, or spreads it and
 * replaces single fields. Some bases are themselves spread from another base, so an edit to one
 * can reach backgrounds of a different style. Spreads are shallow: a new `sky` or `light` replaces
 * the whole old one. After any edit the pictures must be painted again, because they are files of
 * their own.
 */
import type { Landscape } from '../sampleService/landscape';

/** A landscape whose places are parts of the picture, so that it can be painted in every size. */
export interface Scene extends Omit<Landscape, 'light' | 'horizon' | 'waterline' | 'canvas'> {
  /**
   * `x` and `y` are shares of the width and height: 0.5 and 0.72 give 540 and 972 in the tall size
   * of 1080 by 1350. `discRadius` is passed on unscaled, so it stays the same in every size.
   */
  light: { x: number; y: number; color: string; discRadius: number };
  /**
   * A share of the height, counted from the top: 0.73 is 985.5 pixels down in the tall size.
   */
  horizon: number;
  /**
   * Also a share of the height. Left out, or 0, it is not handed to the painter at all.
   */
  waterline?: number;
  /**
   * Each name needs a painter in EXTRAS of paintBackground, whose type makes the compiler ask for
   * one.
   */
  extra?: 'snow' | 'cross' | 'sparks' | 'meadow';
}

/**
 * One entry of the set. Its key, not a field, gives the id and the names of the files.
 */
export interface Background {
  /** Of the style, which is also its family. */
  style: string;
  /**
   * The `light:` tag is not written here, because it is measured from the finished picture and
   * added to these.
   */
  tags: string[];
  scene: Scene;
}

/**
 * The keys are what a background names as its `style`. That field is a plain string, so the
 * compiler does not catch a misspelt one; the style would then merely lack that background.
 */
export const STYLES = {
  dawn: { name: 'First light', look: 'classic' },
  night: { name: 'Night sky', look: 'modern' },
  forest: { name: 'Quiet forest', look: 'friendly' },
  golden: { name: 'Golden hour', look: 'classic' },
  water: { name: 'Still water', look: 'modern' },
  season: { name: 'Through the year', look: 'bold' },
} as const;

/**
 * Also the base of WATER and of the hill with the cross. WATER takes only the 140 stars from here,
 * while the cross keeps the light, land, horizon, ridges and stars.
 */
const DAWN: Scene = {
  seed: 11,
  sky: ['#0e1b45', '#33397c', '#8f5390', '#f08f6e', '#ffd596'],
  light: { x: 0.5, y: 0.72, color: '#ffd9a0', discRadius: 34 },
  haze: '#e88c86',
  land: '#12123a',
  horizon: 0.73,
  ridges: 6,
  stars: 140,
};
/**
 * SNOW is spread from this one and keeps only its ridges and pines, so a change to either shows in
 * the winter pictures too.
 */
const NIGHT: Scene = {
  seed: 5,
  sky: ['#060920', '#11174a', '#2f2c7c', '#7a539c'],
  light: { x: 0.68, y: 0.84, color: '#e09ab0', discRadius: 0 },
  haze: '#6a56ac',
  land: '#070820',
  horizon: 0.8,
  ridges: 5,
  stars: 620,
  pines: true,
};
/**
 * Sets no stars, and no entry spread from it adds any. The meadow has to switch the pines off
 * explicitly, since the spread brings them along.
 */
const FOREST: Scene = {
  seed: 23,
  sky: ['#06222c', '#0d4450', '#2f7f7c', '#b9d8b0'],
  light: { x: 0.7, y: 0.6, color: '#f4f0c0', discRadius: 0 },
  haze: '#86bfae',
  land: '#03161b',
  horizon: 0.62,
  ridges: 7,
  pines: true,
};
/**
 * The light stands left of the middle, at 0.3 of the width, and the entries spread from this scene
 * all keep it there.
 */
const GOLDEN: Scene = {
  seed: 37,
  sky: ['#3a1626', '#7e3232', '#cf6a3a', '#ffc978'],
  light: { x: 0.3, y: 0.7, color: '#ffe0a0', discRadius: 40 },
  haze: '#f09a58',
  land: '#260f1c',
  horizon: 0.74,
  ridges: 5,
};
/**
 * The waterline lies below the horizon, here 918 against 783 pixels in the tall size. Keep that
 * order when changing one of them; the sea sets both, 0.62 and 0.64, for a narrow strip between.
 */
const WATER: Scene = {
  ...DAWN,
  seed: 52,
  sky: ['#0b2045', '#1f4a80', '#7480ac', '#ffc79a'],
  light: { x: 0.5, y: 0.57, color: '#ffe2b0', discRadius: 24 },
  haze: '#a590b4',
  land: '#081428',
  horizon: 0.58,
  waterline: 0.68,
  ridges: 4,
  pines: true,
};
/**
 * The zero is needed, or the 620 stars of NIGHT would come along. The night version sets 300
 * again, and both entries inherit the snowfall.
 */
const SNOW: Scene = {
  ...NIGHT,
  seed: 64,
  sky: ['#101c38', '#2a4568', '#6f93b0', '#d5e3ea'],
  light: { x: 0.4, y: 0.62, color: '#f4f8ff', discRadius: 0 },
  haze: '#c6d8e4',
  land: '#16283c',
  horizon: 0.64,
  stars: 0,
  extra: 'snow',
};

/**
 * Builds tags with their prefixes, in the order given: `moods('calm', 'cool', 'stars')` gives
 * `mood:calm`, `temp:cool` and `subject:stars`. A tag for a season has no place here and is
 * appended by the entry itself.
 */
const moods = (mood: string, temp: string, ...subjects: string[]) => [
  `mood:${mood}`,
  `temp:${temp}`,
  ...subjects.map((subject) => `subject:${subject}`),
];

/**
 * A key becomes part of the file names, as in `dawn-valley-tall.jpg`, and sample posts find their
 * background by it, so renaming one means painting again and changing those posts. Fields must
 * follow the spread to win over it. Where only part of the light changes, the base's light is
 * spread as well: `dawn-ridge` moves it and keeps its colour and radius, and `golden-storm`
 * changes nothing but the radius.
 */
export const BACKGROUNDS: Record<string, Background> = {
  'dawn-valley': { style: 'dawn', tags: moods('uplifting', 'warm', 'sunrise', 'mountain'), scene: DAWN },
  'dawn-rose': {
    style: 'dawn',
    tags: moods('calm', 'warm', 'sunrise', 'sky'),
    scene: {
      ...DAWN,
      seed: 81,
      sky: ['#2a2350', '#6b4680', '#c9708c', '#ffb59a', '#ffe2c0'],
      haze: '#e79aa4',
    },
  },
  'dawn-ridge': {
    style: 'dawn',
    tags: moods('powerful', 'neutral', 'mountain', 'light'),
    scene: { ...DAWN, seed: 140, light: { ...DAWN.light, x: 0.72, y: 0.64 }, horizon: 0.66, ridges: 7 },
  },
  'dawn-mist': {
    style: 'dawn',
    tags: moods('reflective', 'cool', 'sky', 'path'),
    scene: {
      ...DAWN,
      seed: 17,
      sky: ['#1b2f4f', '#48668a', '#9fb0c4', '#f3dcc8'],
      haze: '#b9bccb',
      land: '#1c2a40',
    },
  },
  'night-stars': { style: 'night', tags: moods('reflective', 'cool', 'stars', 'sky'), scene: NIGHT },
  'night-violet': {
    style: 'night',
    tags: moods('calm', 'cool', 'stars'),
    scene: { ...NIGHT, seed: 71, sky: ['#0a0722', '#2a1250', '#5a2c7e', '#b0609a'], haze: '#8a4f9a' },
  },
  'night-deep': {
    style: 'night',
    tags: moods('somber', 'cool', 'stars', 'mountain'),
    scene: {
      ...NIGHT,
      seed: 102,
      sky: ['#03060f', '#0a1730', '#173a5c', '#3f7590'],
      haze: '#2f6078',
      land: '#040a14',
    },
  },
  'night-sparks': {
    style: 'night',
    tags: moods('powerful', 'warm', 'fire', 'light'),
    scene: {
      ...NIGHT,
      seed: 33,
      sky: ['#120806', '#3a140c', '#7c2f16', '#d8742c'],
      haze: '#a84a20',
      land: '#140705',
      stars: 120,
      extra: 'sparks',
    },
  },
  'forest-morning': { style: 'forest', tags: moods('calm', 'neutral', 'forest', 'light'), scene: FOREST },
  'forest-deep': {
    style: 'forest',
    tags: moods('reflective', 'cool', 'forest', 'path'),
    scene: { ...FOREST, seed: 88, sky: ['#04141c', '#0a303a', '#1c5a60', '#5d9a90'], haze: '#3c7a78' },
  },
  'forest-meadow': {
    style: 'forest',
    tags: moods('uplifting', 'warm', 'field', 'flowers'),
    scene: {
      ...FOREST,
      seed: 41,
      sky: ['#2c6a8c', '#6aa6b4', '#c8dcc0', '#fbeec4'],
      haze: '#a8c89a',
      land: '#1d3a22',
      pines: false,
      ridges: 5,
      extra: 'meadow',
    },
  },
  'golden-hills': { style: 'golden', tags: moods('uplifting', 'warm', 'sunset', 'field'), scene: GOLDEN },
  'golden-desert': {
    style: 'golden',
    tags: moods('powerful', 'warm', 'desert', 'sunset'),
    scene: {
      ...GOLDEN,
      seed: 59,
      sky: ['#4c2a3a', '#a0524a', '#e0935a', '#ffe0a4'],
      land: '#4a1f1c',
      ridges: 4,
    },
  },
  'golden-storm': {
    style: 'golden',
    tags: moods('somber', 'neutral', 'storm', 'sky'),
    scene: {
      ...GOLDEN,
      seed: 93,
      sky: ['#171a24', '#3a3c4a', '#7d6a66', '#dca878'],
      haze: '#8f7268',
      land: '#14121a',
      light: { ...GOLDEN.light, discRadius: 0 },
    },
  },
  'water-lake': { style: 'water', tags: moods('calm', 'cool', 'water', 'sunrise'), scene: WATER },
  'water-evening': {
    style: 'water',
    tags: moods('reflective', 'warm', 'water', 'sunset'),
    scene: { ...WATER, seed: 66, sky: ['#1e1838', '#5c3560', '#c26a6a', '#ffc48a'], haze: '#c07a80' },
  },
  'water-sea': {
    style: 'water',
    tags: moods('powerful', 'cool', 'ocean', 'sky'),
    scene: {
      ...WATER,
      seed: 12,
      sky: ['#0c2f4a', '#2a6c8c', '#7fb6c0', '#f0e6cc'],
      haze: '#7aa9b4',
      pines: false,
      ridges: 2,
      horizon: 0.62,
      waterline: 0.64,
    },
  },
  'snow-hills': {
    style: 'season',
    tags: [...moods('calm', 'cool', 'snow', 'forest'), 'season:winter'],
    scene: SNOW,
  },
  'snow-night': {
    style: 'season',
    tags: [...moods('reflective', 'cool', 'snow', 'stars'), 'season:christmas'],
    scene: {
      ...SNOW,
      seed: 25,
      sky: ['#060d26', '#14285a', '#31528c', '#8fb0d0'],
      haze: '#6f92bc',
      stars: 300,
      light: { x: 0.5, y: 0.3, color: '#fff4d0', discRadius: 7 },
    },
  },
  'hill-cross': {
    style: 'season',
    tags: [...moods('somber', 'warm', 'cross', 'sunrise'), 'season:easter'],
    scene: {
      ...DAWN,
      seed: 29,
      sky: ['#2b1638', '#7c3a58', '#e07a58', '#ffdc98'],
      haze: '#d07868',
      extra: 'cross',
    },
  },
};
