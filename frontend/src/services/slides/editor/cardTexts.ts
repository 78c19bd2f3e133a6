import { isNodeVisible, type PresetNode } from '@shared/presets/node';
import { shownTextOf, validElements } from '@shared/slides/elements';
import type { SlideV3 } from '@shared/timeline/slide';
import { comparable } from './boxRoles';

/** What a card is called: its title, else its reference, else its first words. */
export function cardTitleOf({ payload }: SlideV3): string {
  const boxes = (payload?.fields ?? [])
    .map(({ role, text }) => ({ role, line: comparable(text.trim().split('\n')[0]) }))
    .filter(({ line }) => line);
  const endingIn = (ending: string) => boxes.find(({ role }) => role.endsWith(ending));

  return (endingIn('-title') ?? endingIn('-address') ?? boxes[0])?.line ?? '';
}

/** Whether the slide holds words for which its layout has no box. */
export function someWordsHidden(slide: SlideV3, mainNodes: readonly PresetNode[]): boolean {
  if (slide.kind === 'verse') return false;

  const shownNodes = mainNodes.filter((node) => isNodeVisible(node) && !node.isPlaceholder);
  const shown = shownNodes.map(({ text }) => comparable(text)).join(' ');
  const elements = validElements(slide.metadata?.elements);
  const texts =
    elements.length > 0
      ? elements.flatMap((element) => [shownTextOf(element), element.reference])
      : (slide.payload?.fields.map(({ text }) => text) ?? []);

  return texts.some((text) => !shown.includes(comparable(text)));
}
