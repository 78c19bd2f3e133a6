import type { StoreMediaName } from '@devcloud/store/designs/storeMedia';
import type { Landscape } from '../sampleService/landscape';

/** The pictures behind the store's designs. Words stand over them, so each keeps one part calm. */
export const SCENES: Partial<Record<StoreMediaName, Landscape>> = {
  harvest: {
    seed: 64,
    sky: ['#4a1f1c', '#8f3f22', '#d97a2e', '#f7c56b'],
    light: { x: 1480, y: 850, color: '#ffe2a0', discRadius: 40 },
    haze: '#d8843f',
    land: '#2a120c',
    horizon: 880,
    ridges: 4,
    pines: true,
  },
  'high-country': {
    seed: 29,
    sky: ['#8fb4cf', '#b9d0dc', '#dfe8e6', '#f6ead6'],
    light: { x: 1440, y: 800, color: '#fff4dc', discRadius: 0 },
    haze: '#c3d3d4',
    land: '#2f463f',
    horizon: 830,
    ridges: 5,
    pines: true,
  },
  'first-snow': {
    seed: 83,
    sky: ['#9aa9bd', '#c3cedb', '#e4e8ee', '#f7f2ee'],
    light: { x: 620, y: 760, color: '#ffffff', discRadius: 0 },
    haze: '#dfe5ec',
    land: '#6c7c90',
    horizon: 800,
    ridges: 5,
    pines: true,
  },
  'spring-valley': {
    seed: 17,
    sky: ['#6fa8b8', '#a9cfc4', '#e2e9c8', '#fbe9c6'],
    light: { x: 1260, y: 730, color: '#fff3cc', discRadius: 30 },
    haze: '#cddcb0',
    land: '#2f5a38',
    horizon: 790,
    ridges: 6,
    pines: true,
  },
  'summer-lake': {
    seed: 41,
    sky: ['#2a78a8', '#6fb0cc', '#bfe0dc', '#ffe6b8'],
    light: { x: 700, y: 770, color: '#fff2c8', discRadius: 34 },
    haze: '#a8cfca',
    land: '#14424a',
    horizon: 820,
    ridges: 4,
    waterline: 910,
    pines: true,
  },
};
