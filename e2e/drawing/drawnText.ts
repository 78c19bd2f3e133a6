/*
 * Draws content in a built-in design through the canvas probe and measures how the browser broke
 * its text into lines. Both run against the page, which must have the probe installed first.
 */
import type { Page } from '@playwright/test';
import { buildBuiltInPreset } from '@shared/presets/builtIn/builtInPresets';
import type { ContentRecord } from '@shared/presets/content/contentRecord';
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import { mergeContentIntoPreset } from '@shared/presets/merge/mergeContent';

/** Draws content in a built-in design, on a page that has the canvas probe. */
export async function drawContent(
  page: Page,
  kind: 'song' | 'scripture' | 'slide',
  layout: string,
  content: ContentRecord,
): Promise<void> {
  const preset = buildBuiltInPreset(kind);
  const designed = { ...preset, nodes: PresetLayouts.getMainNodes(preset, layout) };
  const { nodes } = mergeContentIntoPreset(designed, content).preset;

  await page.evaluate((drawing) => canvasProbe.draw([drawing]), {
    nodes,
    shownWidth: 1440,
    canvasBackground: '#222222',
  });
}

/** The lines of a drawn text as they break on the screen, and its size in canvas pixels. */
export function drawnText(page: Page, nodeId: string): Promise<{ lines: string[]; fontSize: number }> {
  return page.locator(`#canvas-probe [data-node-id="${nodeId}"] [data-text-content]`).evaluate((words) => {
    const text = words.textContent ?? '';
    const lines: string[] = [];
    // Any comparison with NaN is false, so the negated test below opens a line for the first
    // visible character.
    let lastTop = Number.NaN;

    for (let index = 0; index < text.length; index++) {
      const range = document.createRange();
      // Offsets are counted within the first child, so the words have to be a single text node.
      range.setStart(words.firstChild ?? words, index);
      range.setEnd(words.firstChild ?? words, index + 1);
      const { top, width } = range.getBoundingClientRect();

      // A new line begins when the top moves by 8 pixels or more: from 100 to 103 is the same
      // line, from 100 to 190 the next. Characters without width never open one.
      if (width > 0 && !(Math.abs(top - lastTop) < 8)) {
        lines.push('');
        lastTop = top;
      }
      lines.push((lines.pop() ?? '') + text[index]);
    }
    return {
      lines: lines.map((line) => line.trim()),
      fontSize: Number.parseFloat(getComputedStyle(words).fontSize),
    };
  });
}
