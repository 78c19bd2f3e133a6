/*
 * Turns a scene, whose places are shares of the picture, into an SVG string for one size in
 * pixels. The light, the horizon and the waterline are scaled first and handed to the landscape
 * painter. If the scene names an extra, its shapes are then put in just before the closing tag,
 * which draws them over the landscape. The scattered extras seed their random numbers with the
 * count of dots and not with the scene's seed, so changing a count also moves the dots.
 */
import { paintLandscape, seededRandom } from '../sampleService/landscape';
import type { Scene } from './scenes';

interface Size {
  width: number;
  height: number;
}

/** Dots of many sizes, most of them small. */
const scatter = (count: number, draw: (x: number, y: number, size: number, index: number) => string) => {
  // Each dot takes its numbers in the order x, y, size, so another order would change every
  // picture. Cubing pulls a share towards zero: 0.5 becomes 0.125.
  const random = seededRandom(count);
  return Array.from({ length: count }, (_, index) => draw(random(), random(), random() ** 3, index)).join('');
};

const EXTRAS: Record<NonNullable<Scene['extra']>, (size: Size) => string> = {
  snow: ({ width, height }) =>
    scatter(260, (x, y, size) => {
      // The radius runs from 1.2 to 8.2 while the opacity falls from about 0.68 to 0.26, so large
      // flakes are faint, and those above 4 are blurred as well.
      const radius = 1.2 + size * 7;
      const blur = radius > 4 ? ' style="filter:blur(2px)"' : '';
      return `<circle cx="${x * width}" cy="${y * height}" r="${radius}" fill="#fff" opacity="${0.75 - radius * 0.06}"${blur}/>`;
    }),
  sparks: ({ width, height }) =>
    scatter(170, (x, y, size) => {
      // The power pushes sparks downwards, 0.5 becoming about 0.66, and the same value makes the
      // lower ones more opaque.
      const rise = y ** 0.6;
      const radius = 0.8 + size * 4;
      return `<circle cx="${x * width}" cy="${rise * height}" r="${radius}" fill="#ffb45a" opacity="${0.25 + rise * 0.6}"/>`;
    }),
  meadow: ({ width, height }) =>
    scatter(420, (x, y, size, index) => {
      // Flowers keep to the lowest 15% of the picture, and those nearer the bottom edge can grow
      // larger, up to a radius of 8.
      const depth = y ** 0.7;
      const top = height * (0.85 + 0.15 * depth);
      const color = ['#f6e7a8', '#f4b6c2', '#ffffff', '#c9a8e8'][index % 4];
      return `<circle cx="${x * width}" cy="${top}" r="${1 + depth * (2 + size * 5)}" fill="${color}" opacity="0.85"/>`;
    }),
  cross: ({ width, height }) => {
    const [x, foot, tall] = [width * 0.5, height * 0.86, height * 0.17];
    const arm = tall * 0.3;
    const beam = tall * 0.075;
    // At the middle the hill's curve passes 10 pixels below `foot`, halfway between its ends at
    // +90 and its control point at -70. The upright reaches 20 pixels below `foot`, so no gap
    // shows between the cross and the hill.
    return `<g fill="#160b1e">
      <path d="M0,${height} V${foot + 90} Q${x},${foot - 70} ${width},${foot + 90} V${height}Z"/>
      <rect x="${x - beam / 2}" y="${foot - tall}" width="${beam}" height="${tall + 20}"/>
      <rect x="${x - arm}" y="${foot - tall * 0.72}" width="${arm * 2}" height="${beam}"/></g>`;
  },
};

/** One background as SVG, in one size. */
export function paintBackground({ extra, light, horizon, waterline, ...scene }: Scene, size: Size): string {
  const { width, height } = size;
  const landscape = paintLandscape({
    ...scene,
    canvas: size,
    light: { ...light, x: light.x * width, y: light.y * height },
    horizon: horizon * height,
    ...(waterline && { waterline: waterline * height }),
  });
  // The pattern is tied to the end of the string, so only the outermost closing tag is replaced.
  return extra ? landscape.replace(/<\/svg>\s*$/, `${EXTRAS[extra](size)}</svg>`) : landscape;
}
