/**
 * Turns a scene description into one SVG string, without touching a screen or a file.
 * paintLandscape makes a single random generator from the seed and passes it through the ridges
 * and then the stars. Each draw therefore depends on those before it, and adding or reordering one
 * changes the shapes that follow. Elements are painted from back to front, and the water reuses
 * the finished view by its id.
 */
export const WIDTH = 1920;
export const HEIGHT = 1080;

export interface Landscape {
  /** In place of a screen's. */
  canvas?: { width: number; height: number };
  /** The same seed always gives the same mountains. */
  seed: number;
  /** From the zenith down to the horizon. */
  sky: string[];
  /**
   * The valley opens at this x. A discRadius of 0 hides the disc and dims the glow over the land
   * from 0.6 to 0.2.
   */
  light: { x: number; y: number; color: string; discRadius: number };
  /** The colours of the haze and of the nearest land; the ridges between them are mixed from the two. */
  haze: string;
  land: string;
  horizon: number;
  /**
   * At least 2, since a ridge's nearness is its index divided by this count less one.
   */
  ridges: number;
  stars?: number;
  pines?: boolean;
  /** Mirrors everything in water that begins at this height. */
  waterline?: number;
}

const SCREEN = { width: WIDTH, height: HEIGHT };

type Random = () => number;

/** The same numbers every time. */
export function seededRandom(seed: number): Random {
  // The seed must be a whole number other than 0, which would give nothing but zeros. Seed 11
  // starts at 87109, and its first number is about 0.958.
  let state = seed * 7919;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}

/**
 * A count of 0 gives an empty string, which is how a scene goes without stars or pines.
 */
const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('');

/**
 * The browser works the colour out, so a mix can be mixed again, as a ridge's mist is.
 */
const mix = (from: string, to: string, share: number) =>
  `color-mix(in oklab, ${from}, ${to} ${Math.round(share * 100)}%)`;

/** A skyline between -1 and 1, from broad peaks down to small crags. */
function skyline(random: Random, width: number, peaks: number, octaves: number): (x: number) => number {
  // All random numbers are drawn here, so asking for a height later uses up none, however often it
  // is done. The two extra points give x = width a neighbour on both sides.
  const layers = Array.from({ length: octaves }, (_, octave) =>
    Array.from({ length: peaks * 2 ** octave + 2 }, () => random() * 2 - 1),
  );

  return (x) =>
    layers.reduce((height, points, octave) => {
      const position = (x / width) * (points.length - 2);
      const [left = 0, right = 0] = points.slice(Math.floor(position));
      const along = position % 1;
      // Halfway between a straight line and a smooth curve, which keeps the peaks from becoming
      // round: 0.25 of the way gives about 0.2.
      const eased = (along + along * along * (3 - 2 * along)) / 2;
      return height + (left + (right - left) * eased) * 0.46 ** octave * 0.7;
    }, 0);
}

function pine(random: Random, x: number, ground: number, height: number): string {
  const tiers = 13;
  // Each tier gives the tip of a branch and a notch at 40% of its reach. Both sides draw their own
  // lengths, so no tree is symmetrical.
  const side = (direction: number) =>
    Array.from({ length: tiers }, (_, tier) => {
      const depth = (tier + 1) / tiers;
      const reach = direction * height * 0.17 * depth * (0.7 + random() * 0.5);
      const y = ground - height * (1 - depth);
      return [`${x + reach},${y}`, `${x + reach * 0.4},${y - height * 0.012}`];
    }).flat();

  // Runs from the top down the right side and, with the other side reversed, back up the left.
  return `<polygon points="${x},${ground - height} ${side(1).join(' ')} ${side(-1).reverse().join(' ')}"/>`;
}

function ridge(scene: Landscape, random: Random, index: number): string {
  const { width, height: canvasHeight } = scene.canvas ?? SCREEN;
  const nearness = index / (scene.ridges - 1);
  const foot = scene.waterline ?? canvasHeight;
  // The power crowds the far ridges together. With a horizon of 790, a foot of 1080 and six
  // ridges, the first three lie at about 790, 823 and 870, the last at 1040.
  const base = scene.horizon + (foot - 40 - scene.horizon) * nearness ** 1.25;
  const shape = skyline(random, width, 6 - Math.round(nearness * 3), 6 - Math.round(nearness * 2));
  // The land rises towards the sides, which leaves a valley for the light.
  const valley = (x: number) => Math.min(1, Math.abs(x - scene.light.x) / 900) ** 1.5 * 70;
  // A smaller y is higher up, so the minimum keeps the land from sinking below its foot.
  const heightAt = (x: number) => Math.min(foot, base + shape(x) * (105 - nearness * 55) - valley(x));

  const color = mix(scene.haze, scene.land, 0.24 + nearness * 0.76);
  const mist = mix(color, scene.haze, 0.5 * (1 - nearness));
  // One point every 4 units: a width of 1920 takes 481, the last of them on the right edge.
  const outline = times(width / 4 + 1, (step) => ` L${step * 4},${heightAt(step * 4).toFixed(1)}`);

  // Of six ridges the last two bear trees (0.8 and 1), of four only the last, as 0.67 is too far
  // away.
  const treeCount = scene.pines && nearness > 0.7 ? 150 : 0;
  const trees = times(treeCount, () => {
    const x = random() * width;
    const height = (22 + random() * 44 + valley(x) * random() * 1.3) * nearness ** 3;
    // Set 8 units into the ground, so that no gap shows on a slope. The trees share the ridge's
    // gradient and merge with its outline.
    return pine(random, x, heightAt(x) + 8, height);
  });

  return `
    <linearGradient id="ridge${index}" gradientUnits="userSpaceOnUse" x2="0" y1="${base - 70}" y2="${base + 150}">
      <stop style="stop-color:${color}"/><stop offset="1" style="stop-color:${mist}"/>
    </linearGradient>
    <g fill="url(#ridge${index})"><path d="M0,${foot}${outline} V${foot}Z"/>${trees}</g>`;
}

/**
 * The radius is part of the id, so two glows in one picture need different radii.
 */
function glow({ x, y, color }: Landscape['light'], radius: number, strength: number): string {
  const stops = times(
    11,
    (step) =>
      `<stop offset="${step / 10}" stop-color="${color}" stop-opacity="${strength * (1 - step / 10) ** 3}"/>`,
  );
  return `<radialGradient id="glow${radius}">${stops}</radialGradient>
    <ellipse cx="${x}" cy="${y}" rx="${radius * 1.4}" ry="${radius}" fill="url(#glow${radius})"/>`;
}

function water({ waterline, land, canvas: { width, height } = SCREEN }: Landscape): string {
  if (!waterline) return '';

  // The mirror image starts 14 above the waterline, more than the 13 by which the ripple can shift
  // a pixel, and is a little wider than the canvas, so no bare edge shows. The clip is on the
  // outer group and cuts after the ripple, which keeps the shore straight.
  return `
    <filter id="ripple" x="-5%" width="110%">
      <feTurbulence type="fractalNoise" baseFrequency="0.004 0.11" numOctaves="3"/>
      <feDisplacementMap in="SourceGraphic" scale="26" xChannelSelector="R" yChannelSelector="G"/>
      <feGaussianBlur stdDeviation="4 1"/>
    </filter>
    <clipPath id="lake"><rect y="${waterline}" width="${width}" height="${height}"/></clipPath>
    <linearGradient id="depth" x2="0" y2="1">
      <stop stop-color="${land}" stop-opacity="0.15"/><stop offset="1" stop-color="${land}" stop-opacity="0.7"/>
    </linearGradient>
    <g clip-path="url(#lake)"><g filter="url(#ripple)">
      <use href="#view" transform="translate(-20 ${waterline * 2 - 14}) scale(1.02 -1)"/>
    </g></g>
    <rect y="${waterline}" width="${width}" height="${height - waterline}" fill="url(#depth)"/>`;
}

/** Layered mountains under a lit sky, as SVG. */
export function paintLandscape(scene: Landscape): string {
  const { sky, light, horizon, stars = 0, canvas: { width, height } = SCREEN } = scene;
  const random = seededRandom(scene.seed);

  // Drawn before the stars although painted after them, so another number of stars leaves the
  // mountains as they are.
  const ridges = times(scene.ridges, (index) => ridge(scene, random, index));
  const starField = times(stars, () => {
    const y = random() * horizon;
    return `<circle cx="${random() * width}" cy="${y}" r="${0.5 + random() ** 5 * 1.7}" fill="#fff" opacity="${random() * (1 - y / horizon)}"/>`;
  });

  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">
    <linearGradient id="sky" gradientUnits="userSpaceOnUse" x2="0" y2="${horizon + 40}">
      ${times(sky.length, (index) => `<stop offset="${(index / (sky.length - 1)) ** 0.7}" stop-color="${sky[index]}"/>`)}
    </linearGradient>
    <filter id="clouds">
      <feTurbulence type="fractalNoise" baseFrequency="0.0011 0.009" numOctaves="5" seed="${scene.seed}"/>
      <feColorMatrix values="0 0 0 0 0 0 0 0 0 0 0 0 0 0 0 2.4 0 0 0 -1.15"/>
      <feComposite in="SourceGraphic" operator="in"/>
    </filter>
    <linearGradient id="cloudLight" x2="0" y2="1">
      <stop offset="0.2" stop-color="${scene.haze}" stop-opacity="0"/><stop offset="1" stop-color="${light.color}" stop-opacity="0.6"/>
    </linearGradient>
    <filter id="grain"><feTurbulence type="fractalNoise" baseFrequency="0.8"/><feColorMatrix type="saturate" values="0"/></filter>

    <g id="view">
      <rect width="${width}" height="${height}" fill="url(#sky)"/>
      ${starField}
      <rect width="${width}" height="${horizon + 40}" fill="url(#cloudLight)" filter="url(#clouds)"/>
      ${glow(light, 620, 0.8)}
      <circle cx="${light.x}" cy="${light.y}" r="${light.discRadius}" fill="#fffaf0" style="filter:blur(2px)"/>
      ${ridges}
      ${glow(light, 380, light.discRadius > 0 ? 0.6 : 0.2)}
    </g>
    ${water(scene)}
    <rect width="${width}" height="${height}" filter="url(#grain)" opacity="0.1" style="mix-blend-mode:overlay"/>
  </svg>`;
}
