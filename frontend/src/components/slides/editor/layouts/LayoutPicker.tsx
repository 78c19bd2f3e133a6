/*
 * Offers the deck layouts as small pictures of the slide itself, drawn with its own preset. For
 * each layout the slide is laid out anew in a copy and merged with the preset; layouts for which
 * this fails are left out. The result is a pick reported through onPick, and the slide passed in
 * is not changed here.
 */
import type { PresetDocument } from '@shared/presets/document';
import { DECK_LAYOUT_NAMES, DECK_LAYOUTS, type DeckLayout, deckLayoutOf } from '@shared/slides/deckLayouts';
import type { SlideV3 } from '@shared/timeline/slide';
import { TriangleAlert } from 'lucide-react';
import { useMemo } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { cn, Icon } from '@/components/ui';
import { useSlidePreset } from '@/hooks/slides/useSlidePreset';
import { cardTitleOf, someWordsHidden } from '@/services/slides/editor/cardTexts';
import { layoutChanges } from '@/services/slides/editor/slideElements';
import { buildMergedData } from '@/stores/presets/slideMerge';

/**
 * Defined outside the component so that the ref keeps its identity. An inline function would be
 * called again on each render and pull focus back to the current layout.
 */
const takeFocus = (button: HTMLButtonElement | null) => button?.focus({ preventScroll: true });

/**
 * Returns a list of one choice or none, which lets flatMap drop the layouts that cannot be shown.
 */
function choiceOf(slide: SlideV3, preset: PresetDocument, layout: DeckLayout) {
  try {
    // Spreads into a new object, with the layout's changes laid over the slide's own fields.
    const relaid = { ...slide, ...layoutChanges(slide, layout) };
    // A slide without words would look the same in every layout.
    const showsSample = !cardTitleOf(relaid) && !someWordsHidden(relaid, []);
    const merged = buildMergedData(preset, relaid, showsSample);
    // Hidden words are judged on the merged main nodes, so the warning belongs to this layout and
    // not to the one in use.
    return merged ? [{ layout, merged, showsSample, wordsHidden: someWordsHidden(relaid, merged.main) }] : [];
  } catch {
    // The slide holds a box that no deck layout has, so it keeps the layout it is in.
    return [];
  }
}

export function LayoutPicker({ slide, onPick }: { slide: SlideV3; onPick(layout: DeckLayout): void }) {
  const preset = useSlidePreset(slide);
  // Merging runs once per layout, so the list is kept until the slide or its preset changes. It is
  // empty while there is no preset.
  const choices = useMemo(
    () => (preset ? DECK_LAYOUTS.flatMap((layout) => choiceOf(slide, preset, layout)) : []),
    [slide, preset],
  );

  return (
    <>
      <h3 className="text-small font-semibold">Layout for this slide</h3>
      {preset && (
        <p className="text-caption text-secondary">
          From the {preset.name} preset. Your words stay; only where they sit changes.
        </p>
      )}

      <div className="mt-3 grid grid-cols-4 items-start gap-3">
        {choices.map(({ layout, merged, wordsHidden, showsSample }) => {
          // Marks the layout in use. Its button takes focus when it appears, so the keyboard
          // starts from the current choice.
          const isCurrent = layout === deckLayoutOf(slide);

          return (
            <button
              key={layout}
              ref={isCurrent ? takeFocus : undefined}
              type="button"
              aria-pressed={isCurrent}
              onClick={() => onPick(layout)}
              className="group rounded-sm text-left outline-offset-4"
            >
              <div aria-hidden>
                <PresetView
                  nodes={merged.main}
                  canvasBackground={merged.canvas}
                  previewSample={showsSample}
                  className={cn('rounded-sm', isCurrent ? 'ring-2 ring-accent' : 'ring-1 ring-default')}
                />
              </div>
              <span
                className={cn(
                  'mt-1.5 block text-control',
                  isCurrent ? 'font-semibold text-accent-text' : 'text-secondary group-hover:text-primary',
                )}
              >
                {DECK_LAYOUT_NAMES[layout]}
              </span>
              {wordsHidden && (
                <span className="flex items-center gap-1 text-micro text-warning">
                  <Icon icon={TriangleAlert} size={12} />
                  Some words won't show
                </span>
              )}
            </button>
          );
        })}
      </div>
    </>
  );
}
