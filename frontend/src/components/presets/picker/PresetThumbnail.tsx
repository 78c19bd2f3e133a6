/*
 * Draws a preset at 16:9 from its document, with sample words or the operator's own. The document
 * comes from `presetData` or is loaded by id, then becomes preview nodes, which `PresetView`
 * paints. Until the current document is there, the last one shown stays, darkened. If loading has
 * ended without a document, a message covers the picture and its button asks the store for the
 * preset again.
 */
import type { PresetDocument } from '@shared/presets/document';
import { layoutHintForKind, previewNodesOf, withOwnText } from '@shared/presets/layouts/previewNodes';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import type { PresetNodeType } from '@shared/presets/node';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { memo, useMemo } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { Button, cn, useLastDefined } from '@/components/ui';
import { usePresetReady } from '@/hooks/presets/usePresetReady';
import { usePresetStore } from '@/stores/presets/presetStore';

interface PresetThumbnailProps {
  /**
   * Only these two fields are needed, so a caller that knows just an id and a kind can build the
   * object itself.
   */
  preset: Pick<CatalogEntry, 'id' | 'type'>;
  /** Drawn in place of the stored document. */
  presetData?: PresetDocument;
  /** The operator's own words, in place of the samples. */
  customText?: string;
  /**
   * Has an effect only together with `customText`.
   */
  customAddress?: string;
  layoutHint?: string;
  excludeNodeTypes?: readonly PresetNodeType[];
  transparentBackground?: boolean;
  /** The picture is as wide as its parent, unless this says otherwise. */
  className?: string;
}

/** A live picture of a preset. While another preset loads, the last one stays under a veil. */
export const PresetThumbnail = memo(function PresetThumbnail(props: PresetThumbnailProps) {
  const { preset, customText, customAddress, layoutHint = layoutHintForKind(preset.type) } = props;
  const { isReady, preset: loaded } = usePresetReady(preset.id);
  // A document passed in wins over the stored one, even when that has loaded.
  const current = props.presetData ?? loaded;
  // Falls back to the last defined document while `current` is undefined. It is undefined itself
  // until a first document has come, and the canvas is then drawn without nodes.
  const shown = useLastDefined(current);

  // Depends on the document and the strings, not on the `preset` object, so a caller that builds
  // that object anew at each render doesn't have the nodes worked out again.
  const nodes = useMemo(() => {
    const drawn = shown ? previewNodesOf(shown, layoutHint) : [];
    // Empty text counts as none: the nodes keep their samples, and `PresetView` is told that it
    // shows a sample.
    return customText ? drawn.map((node) => withOwnText(node, layoutHint, customText, customAddress)) : drawn;
  }, [shown, layoutHint, customText, customAddress]);

  return (
    <div className={cn('relative aspect-video w-full overflow-hidden', props.className)}>
      <PresetView
        nodes={nodes}
        canvasSize={shown?.canvasSize}
        canvasBackground={
          props.transparentBackground ? 'transparent' : outputCanvasBackground(shown?.canvasBackground)
        }
        excludeTypes={props.excludeNodeTypes}
        previewSample={!customText}
        className={cn('size-full transition', !current && 'brightness-40')}
      />

      {isReady && !current && (
        <div className="absolute inset-0 z-10 flex flex-col items-center justify-center gap-1 bg-surface-3 text-caption text-secondary">
          Preview failed
          <Button
            size="sm"
            variant="text"
            onClick={() => void usePresetStore.getState().getPreset(preset.id)}
          >
            Retry
          </Button>
        </div>
      )}
    </div>
  );
});
