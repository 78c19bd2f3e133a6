/*
 * Holds the ready-made backgrounds of the editor: gradients sorted into categories, and plain
 * colours. Each gradient is written as a short table of colours by position, which preset expands
 * into the full fill when the module loads.
 */
import type { GradientFill } from '@shared/presets/node';
import type { ThemeColor } from './colorThemes';

export const BACKGROUND_CATEGORIES = [
  { value: 'worship', label: 'Worship', tooltip: 'Deep, atmospheric colors for singing' },
  { value: 'sermon', label: 'Sermon', tooltip: 'Quiet grounds for teaching' },
  { value: 'vibrant', label: 'Vibrant', tooltip: 'Bright colors for youth and events' },
  { value: 'overlay', label: 'Overlay', tooltip: 'Shades to lay over a picture or video' },
] as const;

/**
 * Derived from the list above, so a new category needs only a new row there, and a preset with an
 * unlisted category does not compile.
 */
export type BackgroundCategory = (typeof BACKGROUND_CATEGORIES)[number]['value'];

interface BackgroundPreset {
  name: string;
  category: BackgroundCategory;
  gradient: GradientFill;
}

/**
 * Positions run from 0 to 100. As they are object keys, each can occur only once, so two colours
 * cannot meet in a hard edge at the same position.
 */
function preset(
  name: string,
  category: BackgroundCategory,
  direction: string,
  colorsByPosition: Record<number, string>,
): BackgroundPreset {
  // Only this exact direction makes a radial gradient; any other string is taken as linear, so a
  // misspelt one goes unnoticed here.
  const type = direction === 'radial-center' ? 'radial' : 'linear';
  // Whole-number keys are listed in ascending order however they were written, so the stops come
  // out sorted. Keys arrive as strings and are turned back into numbers: { 0: '#00d2ff', 100:
  // '#3a47d5' } becomes two stops at 0 and 100.
  const stops = Object.entries(colorsByPosition).map(([position, color]) => ({
    color,
    position: Number(position),
  }));

  return { name, category, gradient: { type, direction, stops } };
}

/**
 * In the overlays, two clear stops in a row keep the stretch between them clear. Bottom Fade stays
 * clear up to 40 and then darkens to 0.8, which makes about 0.4 at 70.
 */
export const BACKGROUND_PRESETS: readonly BackgroundPreset[] = [
  preset('Midnight Worship', 'worship', 'to-bottom-right', { 0: '#0a0a1a', 50: '#1a1a4a', 100: '#2d1b4e' }),
  preset('Royal Sanctuary', 'worship', 'to-bottom', { 0: '#1a0a2e', 100: '#16213e' }),
  preset('Ocean Depths', 'worship', 'radial-center', { 0: '#1e3a5f', 100: '#0d1b2a' }),
  preset('Golden Hour', 'worship', 'to-bottom-right', { 0: '#1a1a2e', 50: '#4a3728', 100: '#8b6914' }),
  preset('Evening Vespers', 'worship', 'to-bottom', { 0: '#4C1D95', 100: '#0F172A' }),
  preset('Sermon Paper', 'sermon', 'to-bottom', { 0: '#f5f5dc', 100: '#e8e4d9' }),
  preset('Warm Parchment', 'sermon', 'to-bottom', { 0: '#faf8f5', 50: '#f0ebe3', 100: '#e6dfd3' }),
  preset('Soft Charcoal', 'sermon', 'to-bottom', { 0: '#2d2d2d', 100: '#1a1a1a' }),
  preset('Clean Slate', 'sermon', 'to-bottom', { 0: '#374151', 100: '#1f2937' }),
  preset('Electric Youth', 'vibrant', 'to-bottom-right', { 0: '#667eea', 50: '#764ba2', 100: '#f093fb' }),
  preset('Neon Sunset', 'vibrant', 'to-bottom-right', { 0: '#fa709a', 100: '#fee140' }),
  preset('Cyber Wave', 'vibrant', 'to-right', { 0: '#00d2ff', 100: '#3a47d5' }),
  preset('Aurora Spirit', 'vibrant', 'to-bottom-right', { 0: '#7C3AED', 100: '#06B6D4' }),
  preset('Video Vignette', 'overlay', 'radial-center', {
    0: 'rgba(0,0,0,0)',
    60: 'rgba(0,0,0,0.3)',
    100: 'rgba(0,0,0,0.7)',
  }),
  preset('Bottom Fade', 'overlay', 'to-bottom', {
    0: 'rgba(0,0,0,0)',
    40: 'rgba(0,0,0,0)',
    100: 'rgba(0,0,0,0.8)',
  }),
  preset('Top Shade', 'overlay', 'to-top', {
    0: 'rgba(0,0,0,0)',
    50: 'rgba(0,0,0,0)',
    100: 'rgba(0,0,0,0.6)',
  }),
  preset('Cinema Bars', 'overlay', 'to-bottom', {
    0: 'rgba(0,0,0,0.9)',
    15: 'rgba(0,0,0,0)',
    85: 'rgba(0,0,0,0)',
    100: 'rgba(0,0,0,0.9)',
  }),
];

/**
 * The hex values mix upper and lower case, so a comparison with a chosen colour has to ignore
 * case.
 */
export const SOLID_SWATCHES: readonly ThemeColor[] = [
  { hex: '#000000', label: 'Black' },
  { hex: '#FFFFFF', label: 'White' },
  { hex: '#1a1a1a', label: 'Near Black' },
  { hex: '#2d2d2d', label: 'Dark Gray' },
  { hex: '#404040', label: 'Gray' },
  { hex: '#808080', label: 'Mid Gray' },
  { hex: '#1E3A5F', label: 'Navy' },
  { hex: '#1E40AF', label: 'Deep Blue' },
  { hex: '#0D9488', label: 'Teal' },
  { hex: '#065F46', label: 'Emerald' },
  { hex: '#7F1D1D', label: 'Burgundy' },
  { hex: '#581C87', label: 'Purple' },
];
