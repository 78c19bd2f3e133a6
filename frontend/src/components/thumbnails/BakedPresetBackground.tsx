import type { PresetDocument } from '@shared/presets/document';
import { previewNodesOf } from '@shared/presets/layouts/previewNodes';
import { outputCanvasBackground } from '@shared/presets/style/canvasBackground';
import { memo, useState } from 'react';
import { PresetView } from '@/components/drawing/PresetView';
import { useBakedPresetBackground } from '@/hooks/thumbnails/useBakedPresetBackground';

interface BakedPresetBackgroundProps {
  preset: PresetDocument;
  layout: string;
}

/**
 * A layout without its text, filling its parent. A grid of cards shares one picture of it, and draws the
 * design itself only until that is there.
 */
export const BakedPresetBackground = memo(function BakedPresetBackground({
  preset,
  layout,
}: BakedPresetBackgroundProps) {
  const { src } = useBakedPresetBackground(preset.id, preset, layout);
  const [failedSrc, setFailedSrc] = useState<string>();
  const background = outputCanvasBackground(preset.canvasBackground);

  return (
    <div className="absolute inset-0 isolate" style={{ background }}>
      {src && src !== failedSrc ? (
        <img
          src={src}
          alt=""
          draggable={false}
          className="size-full object-cover"
          onError={() => setFailedSrc(src)}
        />
      ) : (
        <PresetView
          nodes={previewNodesOf(preset, layout)}
          canvasBackground={background}
          excludeTypes={['text']}
          className="size-full"
        />
      )}
    </div>
  );
});
