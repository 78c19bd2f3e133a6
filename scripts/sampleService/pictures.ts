/*
 * Describes the pictures as data: scenes, and for each file name the scene to paint and the words
 * over it. Some scenes spread an earlier one and override parts of it, so a change to DAWN, FOREST
 * or TWILIGHT also reaches the scenes that build on them, wherever these set no value of their
 * own.
 */
import type { Landscape } from './landscape';

export interface Picture {
  scene: Landscape;
  /**
   * The style is used as a class name and needs its rules in the page's stylesheet. Without
   * `below`, its paragraph stays empty.
   */
  words?: { style: 'guide' | 'greeting'; above: string; headline: string; below?: string };
}

/**
 * The disc spans 726 to 814 and so crosses the horizon at 790. The ridges are painted later and
 * cover what they overlap.
 */
const DAWN: Landscape = {
  seed: 11,
  sky: ['#0e1b45', '#33397c', '#8f5390', '#f08f6e', '#ffd596'],
  light: { x: 960, y: 770, color: '#ffd9a0', discRadius: 44 },
  haze: '#e88c86',
  land: '#12123a',
  horizon: 790,
  ridges: 6,
  stars: 160,
};

const FOREST: Landscape = {
  seed: 23,
  sky: ['#06222c', '#0d4450', '#2f7f7c', '#b9d8b0'],
  light: { x: 1380, y: 740, color: '#f4f0c0', discRadius: 0 },
  haze: '#86bfae',
  land: '#03161b',
  horizon: 770,
  ridges: 6,
  pines: true,
};

/**
 * With the light at 520, the land rises by the full 70 on the right but only by about 31 at the
 * left edge.
 */
const GOLDEN: Landscape = {
  seed: 37,
  sky: ['#3a1626', '#7e3232', '#cf6a3a', '#ffc978'],
  light: { x: 520, y: 780, color: '#ffe0a0', discRadius: 52 },
  haze: '#f09a58',
  land: '#260f1c',
  horizon: 810,
  ridges: 5,
};

const TWILIGHT: Landscape = {
  seed: 5,
  sky: ['#070a22', '#171b52', '#3f3486', '#a263a8'],
  light: { x: 1460, y: 830, color: '#ffb8a0', discRadius: 0 },
  haze: '#7d62bd',
  land: '#070820',
  horizon: 840,
  ridges: 5,
  stars: 700,
  pines: true,
};

/**
 * Only the number of stars still comes from DAWN. The land ends at the waterline, which puts the
 * base of the nearest ridge at 810.
 */
const LAKE: Landscape = {
  ...DAWN,
  seed: 52,
  sky: ['#0b2045', '#1f4a80', '#7480ac', '#ffc79a'],
  light: { x: 960, y: 715, color: '#ffe2b0', discRadius: 30 },
  haze: '#a590b4',
  land: '#081428',
  horizon: 740,
  ridges: 4,
  waterline: 850,
  pines: true,
};

/** Words are set over these two, so they stay dark and keep their mountains low. */
const NIGHT_SKY: Landscape = {
  ...TWILIGHT,
  seed: 71,
  sky: ['#060920', '#11174a', '#292a72', '#6a448c'],
  light: { x: 960, y: 1010, color: '#d8809a', discRadius: 0 },
  haze: '#54449a',
  horizon: 960,
  ridges: 4,
  stars: 500,
};
/**
 * Of FOREST only the pines remain. The light lies 70 below the horizon and has no disc, so it
 * shows as a glow alone.
 */
const DEEP_VALLEY: Landscape = {
  ...FOREST,
  seed: 88,
  sky: ['#04141c', '#07252f', '#0c3a44', '#1a585a'],
  light: { x: 960, y: 900, color: '#3f8a80', discRadius: 0 },
  haze: '#1c5a5c',
  land: '#020d12',
  horizon: 830,
  ridges: 5,
};

/**
 * The keys become the names of the written files. A scene that differs only in its seed keeps its
 * colours and gets other mountains, clouds and stars.
 */
export const PICTURES: Record<string, Picture> = {
  'start-here.jpg': {
    scene: TWILIGHT,
    words: {
      style: 'guide',
      above: 'Start here',
      headline: 'This is a sample service',
      below: 'Try anything you like. When you are ready, delete it and build your own.',
    },
  },
  'present-a-slide.jpg': {
    scene: { ...TWILIGHT, seed: 9 },
    words: {
      style: 'guide',
      above: 'Presenting',
      headline: 'Click a slide to show it',
      below: 'The arrow keys and the space bar move through the service.',
    },
  },
  'build-your-service.jpg': {
    scene: { ...TWILIGHT, seed: 14 },
    words: {
      style: 'guide',
      above: 'Your turn',
      headline: 'Drag in what you need',
      below: 'Songs, Bible passages, slides, photos and videos wait in the library.',
    },
  },
  'welcome.jpg': {
    scene: DAWN,
    words: { style: 'greeting', above: 'We are glad you are here', headline: 'Welcome' },
  },
  'a-quiet-moment.jpg': {
    scene: FOREST,
    words: { style: 'greeting', above: 'Please silence your phone', headline: 'Be still' },
  },
  'stay-for-coffee.jpg': {
    scene: GOLDEN,
    words: { style: 'greeting', above: 'After the service', headline: 'Stay for coffee' },
  },
  'go-in-peace.jpg': {
    scene: LAKE,
    words: { style: 'greeting', above: 'See you next Sunday', headline: 'Go in peace' },
  },
  'night-sky.jpg': { scene: NIGHT_SKY },
  'deep-valley.jpg': { scene: DEEP_VALLEY },
};
