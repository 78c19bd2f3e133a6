/*
 * Shows the toolbar of crop mode, with zoom, shape, reset and done. It reads the session from the
 * crop store and the derived zoom from the crop view, and its controls change nothing locally:
 * they call the crop mode services, and the new values come back through the store and the view. A
 * press outside both the bar and the canvas viewport also ends cropping. At the right edge the
 * same parts are stacked upright.
 */
import type { ToolbarPosition } from '@shared/presets/editorPreferences';
import { Check, Crop, RotateCcw, ZoomIn, ZoomOut } from 'lucide-react';
import { useEffect } from 'react';
import { Button, cn, Icon, Slider } from '@/components/ui';
import { useCropView } from '@/hooks/editor/useCropView';
import { exitCrop, resetCrop, setCropRatio, setCropZoom } from '@/services/editor/cropMode';
import { CROP_RATIO_IDS, type CropRatio, useCropStore } from '@/stores/editor/cropStore';
import { ToolbarFrame, ToolbarSeparator } from '../controls/ToolbarFrame';
import { ToolbarIconButton } from '../controls/ToolbarIconButton';

/**
 * In zoom levels, where 1 is 100%: one click takes 1.25 to 1.35.
 */
const ZOOM_STEP = 0.1;

/**
 * The buttons add to the exact `level`, not to the rounded percentage, and do not limit the
 * result. At level 2.3 with a `max` of 2.35, zooming in asks `setCropZoom` for 2.4.
 */
function ZoomControls({ level, max, isVertical }: { level: number; max: number; isVertical: boolean }) {
  // Rounding also decides when a button is disabled: a level of 1.004 counts as 100, so zooming
  // out is off.
  const percent = Math.round(level * 100);
  // The slider works in whole percent, so its upper end can lie slightly above `max`: 2.346
  // becomes 235, which is sent back as 2.35. At 100 or less there is no room to zoom and the
  // slider is disabled.
  const top = Math.round(max * 100);

  // When upright, the reversed column puts "Zoom in" on top. The slider takes the height of its
  // box as its width and is then turned by -90 degrees, which brings its right end, the maximum,
  // to the top as well.
  return (
    <div
      data-tour="preseteditor.crop-zoom"
      className={cn('flex items-center gap-1', isVertical && 'min-h-34 flex-col')}
    >
      <div className={cn('flex min-h-0 items-center gap-1', isVertical && 'flex-col-reverse')}>
        <ToolbarIconButton
          icon={ZoomOut}
          ariaLabel="Zoom out"
          disabled={percent <= 100}
          onClick={() => setCropZoom(level - ZOOM_STEP)}
        />
        {/* In a low window the upright slider gives way, so that "Done" stays in sight. */}
        <div className={cn('relative', isVertical ? '@container-[size] h-28 w-8' : 'h-8 w-28')}>
          <div
            className={cn(
              'absolute top-1/2 left-1/2 flex -translate-1/2',
              isVertical ? 'w-[100cqh] -rotate-90' : 'w-28',
            )}
          >
            <Slider
              ariaLabel="Zoom"
              min={100}
              max={top}
              value={percent}
              disabled={top <= 100}
              onChange={(value) => setCropZoom(value / 100)}
            />
          </div>
        </div>
        <ToolbarIconButton
          icon={ZoomIn}
          ariaLabel="Zoom in"
          disabled={percent >= top}
          onClick={() => setCropZoom(level + ZOOM_STEP)}
        />
      </div>
      <span aria-hidden className="w-9 text-center text-caption text-secondary tabular-nums">
        {percent}%
      </span>
    </div>
  );
}

/**
 * The ids double as button captions, except for `free`, which is capitalised.
 */
function ShapeChoices({ chosen, isVertical }: { chosen: CropRatio; isVertical: boolean }) {
  return (
    <div
      role="group"
      aria-label="Shape"
      data-tour="preseteditor.crop-ratio"
      className={cn('flex gap-0.5', isVertical && 'flex-col')}
    >
      {CROP_RATIO_IDS.map((ratio) => (
        <Button
          key={ratio}
          variant="ghost"
          size="sm"
          aria-pressed={ratio === chosen}
          className={cn(
            'aria-pressed:bg-accent-soft aria-pressed:text-accent-text',
            isVertical ? 'w-9 px-0 text-caption' : 'px-2',
          )}
          onClick={() => setCropRatio(ratio)}
        >
          {ratio === 'free' ? 'Free' : ratio}
        </Button>
      ))}
    </div>
  );
}

/**
 * Has the shape of an effect: it starts listening and returns the function that stops it. It reads
 * nothing from a render, so it never works with stale values.
 */
function endCropOnOutsidePress(): () => void {
  function onPress({ target }: PointerEvent) {
    // A target that is not an element counts as outside. The viewport counts as inside, since the
    // picture and its handles are dragged there.
    const isInside = target instanceof Element && target.closest('[data-crop-bar], [data-canvas-viewport]');
    if (!isInside) exitCrop();
  }

  // Listens on the document while the press bubbles, so a press whose propagation was stopped on
  // the way is not seen here.
  document.addEventListener('pointerdown', onPress);
  return () => document.removeEventListener('pointerdown', onPress);
}

export function CropToolbar({ position }: { position: ToolbarPosition }) {
  const session = useCropStore((state) => state.session);
  const view = useCropView(session);
  const isVertical = position === 'right';

  // The listener lasts as long as the component is mounted, not as long as a session, so presses
  // outside call `exitCrop` while nothing is drawn too.
  useEffect(endCropOnOutsidePress, []);
  // The view is derived from the session and can be missing on its own, so both are checked, after
  // the hooks have run.
  if (!session || !view) return null;

  return (
    <ToolbarFrame position={position} label="Crop" data-crop-bar>
      <span
        data-tooltip={isVertical ? 'Crop' : undefined}
        className="flex h-8 shrink-0 items-center gap-1.5 px-2 text-control font-semibold"
      >
        <Icon icon={Crop} size={16} />
        <span className={cn(isVertical && 'sr-only')}>Crop</span>
      </span>
      <ToolbarSeparator />
      <ZoomControls {...view.zoom} isVertical={isVertical} />
      <ToolbarSeparator />
      <ShapeChoices chosen={session.ratio} isVertical={isVertical} />
      <ToolbarSeparator />
      <ToolbarIconButton
        icon={RotateCcw}
        ariaLabel="Reset"
        label="Reset"
        dataTour="preseteditor.crop-reset"
        onClick={resetCrop}
      />
      <Button size="sm" icon={Check} aria-label="Done" data-tour="preseteditor.crop-done" onClick={exitCrop}>
        {isVertical ? null : 'Done'}
      </Button>
    </ToolbarFrame>
  );
}
