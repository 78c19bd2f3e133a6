/*
 * Shows the song being edited as a grid of slide thumbnails, with a column switch and a preset
 * picker above. The slides come in as a prop, while the preset, title, version and split state are
 * read from the lyric editor store, and a chosen preset goes back there through `changeDetails`.
 * The slides are first reduced to the played ones, and the count, the keys and the picker's
 * preview text go by that shorter list.
 */
import { PresetLayouts } from '@shared/presets/layouts/presetLayouts';
import { nodeRoleOf } from '@shared/presets/roles/textRole';
import { playedSlides, visibleLines } from '@shared/song/lyricSlides';
import type { LyricSlide } from '@shared/song/song';
import { ORIGINAL_VERSION_ID } from '@shared/song/versions';
import { Columns2, Columns3, EyeOff, Music, Square } from 'lucide-react';
import { useState } from 'react';
import { PresetChoiceControl } from '@/components/presets/picker/PresetChoiceControl';
import { cn, EmptyState, IconButton, Spinner } from '@/components/ui';
import { useEffectivePresetId } from '@/hooks/presets/useEffectivePresetId';
import { usePresetReady } from '@/hooks/presets/usePresetReady';
import { changeDetails, useLyricEditorStore } from '@/stores/songs/lyricEditorStore';
import { contentKeyOf, LyricSlideThumbnail } from './LyricSlideThumbnail';

/**
 * `next` lets one button step through the choices: from 2 columns to 1, then to 3, then back to 2.
 */
const COLUMNS = {
  1: { label: '1 column', icon: Square, grid: 'grid-cols-1', next: 3 },
  2: { label: '2 columns', icon: Columns2, grid: 'grid-cols-2', next: 1 },
  3: { label: '3 columns', icon: Columns3, grid: 'grid-cols-3', next: 2 },
} as const;

/** By content, so that a slide added above the others does not have them all drawn again. */
function listKeysOf(slides: readonly LyricSlide[]): string[] {
  // Each key ends with the number of equal ones before it, because React needs distinct keys among
  // siblings. Contents A, B, A become A0, B0, A1. With a new slide C on top they are C0, A0, B0,
  // A1, so the old items keep their keys and are moved instead of rebuilt.
  return slides
    .map(contentKeyOf)
    .map((key, index, keys) => key + keys.slice(0, index).filter((other) => other === key).length);
}

export function LyricPreview({ slides }: { slides: LyricSlide[] }) {
  const [columnCount, setColumnCount] = useState<keyof typeof COLUMNS>(2);
  const presetId = useLyricEditorStore((state) => state.details.presetId);
  const isSplitting = useLyricEditorStore((state) => state.split !== null);
  // The preset can be changed only while the original version is open; for other versions the
  // picker is disabled and shows a hint.
  const isOriginal = useLyricEditorStore((state) => state.versionId === ORIGINAL_VERSION_ID);
  // The preset may be undefined, in which case the thumbnails show the words as plain text.
  const { preset } = usePresetReady(useEffectivePresetId('song', presetId));
  // Few designs show it with the words, and only those are drawn anew as it is typed.
  const showsTitle = PresetLayouts.getMainNodes(preset, 'lyrics').some(
    (node) => nodeRoleOf(node) === 'song-title',
  );
  // When the design has no title, the selector returns the same string whatever is typed, so a
  // title change alone does not render the preview again.
  const songTitle = useLyricEditorStore((state) => (showsTitle ? state.details.title : ''));

  const columns = COLUMNS[columnCount];
  // An empty result has two causes, told apart at the end by the full `slides` list: if that has
  // entries, they are all left out of the preview; if not, there are no lyrics yet.
  const shown = playedSlides(slides);
  // Matched to the thumbnails by index, so the keys must be made from `shown` and not from
  // `slides`.
  const keys = listKeysOf(shown);

  return (
    <div data-tour="lyriceditor.preview" className="flex min-h-0 min-w-0 flex-col bg-surface-0">
      <div className="flex h-11 shrink-0 items-center justify-between pr-3 pl-4">
        <h3 className="flex items-center gap-2 text-control font-semibold">
          {isSplitting && <Spinner size="xs" />}
          {isSplitting ? 'Splitting...' : `Preview (${shown.length} slides)`}
        </h3>
        <IconButton
          icon={columns.icon}
          size="sm"
          label={columns.label}
          data-tour="lyriceditor.columns"
          onClick={() => setColumnCount(columns.next)}
        />
      </div>

      <div className="px-4 pb-2">
        <PresetChoiceControl
          kind="song"
          presetId={presetId}
          onChange={(chosen) => changeDetails({ presetId: chosen })}
          previewText={shown.map((slide) => visibleLines(slide).join('\n')).find(Boolean)}
          dataTour="lyriceditor.preset"
          disabled={!isOriginal}
          disabledHint="Change the preset in Original"
        />
      </div>

      {shown.length > 0 ? (
        <ol
          aria-label="Preview"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll the list
          tabIndex={0}
          className={cn(
            'grid min-h-0 flex-1 auto-rows-max gap-3 overflow-y-auto px-4 pt-2 pb-4 -outline-offset-2 contain-strict',
            columns.grid,
          )}
        >
          {shown.map((slide, index) => (
            <LyricSlideThumbnail key={keys[index]} {...{ slide, index, preset, songTitle }} />
          ))}
        </ol>
      ) : (
        <EmptyState
          className="flex-1"
          icon={slides.length > 0 ? EyeOff : Music}
          title={
            slides.length > 0
              ? 'All sections are hidden — click "Show all" to bring them back'
              : 'Paste lyrics to see preview'
          }
        />
      )}
    </div>
  );
}
