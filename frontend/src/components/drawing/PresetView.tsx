import { PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { fillCss } from '@shared/presets/style/fill';
import { cn } from '@/components/ui';
import { useSmallPictures } from '@/hooks/drawing/useSmallPictures';
import { PresetNodeRenderer, type PresetNodeRendererProps } from './PresetNodeRenderer';

interface PresetViewProps extends PresetNodeRendererProps {
  canvasBackground?: string;
}

/**
 * A still picture of a design, as wide as its parent and in the shape of its canvas; given a height too, it
 * is centred in that box. The canvas is laid out at full size and scaled, so lines break as on the outputs.
 */
export function PresetView({ canvasBackground = '#000000', className, ...drawing }: PresetViewProps) {
  const { width, height } = drawing.canvasSize ?? PROJECTOR_CANVAS_SIZE;
  const nodes = useSmallPictures(drawing.nodes);

  return (
    <div
      data-preset-view
      inert
      className={cn('relative w-full overflow-hidden forced-color-adjust-none', className)}
      style={{ aspectRatio: `${width} / ${height}`, containerType: 'size' }}
    >
      <div
        className="-translate-1/2 absolute top-1/2 left-1/2 overflow-hidden"
        style={{
          width,
          height,
          background: fillCss(canvasBackground) ?? '#000000',
          scale: `min(100cqw / ${width}px, 100cqh / ${height}px)`,
        }}
      >
        {nodes?.length ? (
          <PresetNodeRenderer videoMode="thumbnail" skipVideoRegistration {...drawing} nodes={nodes} />
        ) : null}
      </div>
    </div>
  );
}
