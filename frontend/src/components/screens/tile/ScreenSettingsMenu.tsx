/*
 * Offers the render quality and the scaling of one output in a menu behind a gear button. The two
 * settings live in different stores, quality in the unified store and scaling in the displays
 * store, but both are keyed by the output's id and drawn by the same helper. A choice closes the
 * menu and is stored at once. When the slide is scaled to fill, the menu also works out how much
 * is lost and warns if it is noticeable.
 */
import { DEFAULT_SCALE_MODE, placeCanvas, type ScaleMode } from '@shared/frames/scaleMode';
import { type CanvasSize, PROJECTOR_CANVAS_SIZE } from '@shared/presets/canvas';
import { Settings } from 'lucide-react';
import { useRef, useState } from 'react';
import { IconButton, InlineNotice, MenuHeader, MenuItem, MenuSeparator, Popover } from '@/components/ui';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { QualityLock } from '@/stores/screens/renderQualitySlice';
import { useUnifiedStore } from '@/stores/unifiedStore';

/**
 * A share of the slide, so 0.01 is one percent. It keeps the warning away for tiny differences in
 * shape: a 16:9 slide on a 1366×768 screen loses about 0.05 percent of its height.
 */
const NOTICEABLE_CROP = 0.01;

interface Choice<Value> {
  value: Value;
  label: string;
  subtitle?: string;
}

const QUALITY_CHOICES: Choice<QualityLock>[] = [
  { value: 'auto', label: 'Auto (recommended)', subtitle: 'Let the app choose' },
  { value: 'full', label: 'Highest' },
  { value: '1080p', label: '1080p' },
  { value: '720p', label: '720p' },
];

/**
 * Shared by the menu entry and the warning, so that the warning names the choice exactly as it is
 * listed.
 */
const FIT_LABEL = 'Scale to Fit';

const SHAPE_CHOICES: Choice<ScaleMode>[] = [
  { value: 'fit', label: FIT_LABEL, subtitle: 'The whole slide, with bars if needed' },
  { value: 'fill', label: 'Scale to Fill', subtitle: 'No bars, but edges may be cut off' },
  { value: 'stretch', label: 'Stretch', subtitle: 'No bars, but shapes may distort' },
];

/** The share of a slide's width or height that filling this screen cuts off. */
function croppedShare(screen: CanvasSize): number {
  const { width, height } = PROJECTOR_CANVAS_SIZE;
  const { left, top, scaleX, scaleY } = placeCanvas(PROJECTOR_CANVAS_SIZE, screen, 'fill');
  // A filled slide overhangs the screen, which makes `left` or `top` negative, and the factor of
  // two counts both sides of a centred slide. Dividing by the scale turns screen pixels into slide
  // units. Were the slide 1920×1080 and the screen 1024×768, the scale would be 0.711 and `left`
  // about -170.7, so 341.3 / 0.711 = 480 units, or 0.25 of the width. The larger share of the two
  // directions counts.
  return Math.max((-2 * left) / scaleX / width, (-2 * top) / scaleY / height);
}

export function ScreenSettingsMenu({ outputId }: { outputId: string }) {
  const triggerRef = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);

  // An output without a lock of its own has no entry and counts as `auto`. The scale mode below
  // falls back to its default in the same way, also when the output is gone.
  const lock = useUnifiedStore(({ renderQuality }) => renderQuality.outputQualityLocks[outputId] ?? 'auto');
  const setLock = useUnifiedStore(({ renderQuality }) => renderQuality.setOutputQualityLock);
  const shape = useDisplaysStore((state) => state.getOutput(outputId)?.scaleMode ?? DEFAULT_SCALE_MODE);
  const setShape = useDisplaysStore((state) => state.setOutputScaleMode);
  // May be missing for an output that is not connected. There is no size to measure against then,
  // so the crop warning is left out.
  const display = useDisplaysStore((state) => state.getDisplayForOutput(outputId));

  // Draws one captioned set of options. `Value` ties the choices, the current value and the setter
  // together, so the compiler rejects a quality setter passed with the shape choices. It is called
  // as a plain function, not rendered as a component: defined anew in each render, a component
  // would be remounted every time.
  function group<Value extends string>(
    caption: string,
    choices: Choice<Value>[],
    chosen: Value,
    choose: (outputId: string, value: Value) => void,
  ) {
    return (
      <fieldset aria-label={caption}>
        <MenuHeader>{caption}</MenuHeader>
        {choices.map(({ value, label, subtitle }) => (
          <MenuItem
            key={value}
            role="option"
            subtitle={subtitle}
            checked={value === chosen}
            onClick={() => {
              // The menu closes first, so the crop warning for a newly chosen “Scale to Fill” is
              // seen when the menu is next opened.
              setOpen(false);
              choose(outputId, value);
            }}
          >
            {label}
          </MenuItem>
        ))}
      </fieldset>
    );
  }

  return (
    <>
      <IconButton
        ref={triggerRef}
        icon={Settings}
        size="sm"
        variant="outlined"
        label="Screen settings"
        aria-haspopup="listbox"
        aria-expanded={isOpen}
        data-tour="settings.screen-quality-gear"
        className="size-7 bg-surface-2 aria-expanded:bg-surface-4"
        onClick={() => setOpen(!isOpen)}
      />

      <Popover
        isOpen={isOpen}
        onClose={() => setOpen(false)}
        triggerRef={triggerRef}
        role="listbox"
        ariaLabel="Screen settings"
        panelClassName="p-1"
        minWidth={290}
        maxHeight={460}
      >
        {group('Quality', QUALITY_CHOICES, lock, setLock)}
        <MenuSeparator role="none" />
        {group('Screen shape', SHAPE_CHOICES, shape, setShape)}

        {shape === 'fill' && display && croppedShare(display.bounds) > NOTICEABLE_CROP && (
          <InlineNotice tone="warning" className="m-1">
            The edges of your slides won't show on this screen. Choose {FIT_LABEL} to see the whole slide.
          </InlineNotice>
        )}
      </Popover>
    </>
  );
}
