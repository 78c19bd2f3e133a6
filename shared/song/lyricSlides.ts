import { randomTag } from '../utils/randomTag';
import type { LyricSlide } from './song';

export function mintSlideId(index: number): string {
  return `slide-${index}-${Date.now()}-${randomTag()}`;
}

export function copySlideWithFreshId(slide: LyricSlide, index: number): LyricSlide {
  return {
    ...slide,
    id: mintSlideId(index),
    lines: [...slide.lines],
    ...(slide.adLibs && { adLibs: slide.adLibs.map((mark) => ({ ...mark })) }),
  };
}

/** What slides of one section have in common; nothing for a slide without a label. */
export function sectionKeyOf({ section, sectionNumber, customLabel }: LyricSlide): string | undefined {
  if (section) return sectionNumber ? `${section} ${sectionNumber}` : section;

  const label = customLabel?.trim().toLowerCase();
  return label ? `custom:${label}` : undefined;
}

/** The slides that reach the timeline. */
export function playedSlides(slides: readonly LyricSlide[]): LyricSlide[] {
  return slides.filter((slide) => !slide.hidden);
}

/** Whether both lists put the same words on screen, slide breaks included. */
export function sameSlideWords(a: readonly LyricSlide[], b: readonly LyricSlide[]): boolean {
  return a.length === b.length && a.every((slide, index) => sameLines(slide.lines, b[index]?.lines ?? []));
}

function sameLines(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((line, index) => line === b[index]);
}

/** The lines the congregation sees: all but those the operator hid. */
export function visibleLines({ lines = [], adLibs = [] }: Partial<LyricSlide>): string[] {
  return lines.filter((_, index) => !adLibs.some((mark) => mark.hidden && mark.line === index));
}
