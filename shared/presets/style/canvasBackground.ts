import { fillCss } from './fill';

/** Older editors stored a grey to mean "no background". */
const UNSET_BACKGROUNDS = ['transparent', 'gray', 'grey', '#808080'];

export function isUnsetCanvasBackground(color: string | undefined): boolean {
  return !color || UNSET_BACKGROUNDS.includes(color);
}

export function outputCanvasBackground(color: string | undefined): string {
  return (!isUnsetCanvasBackground(color) && fillCss(color)) || '#000000';
}
