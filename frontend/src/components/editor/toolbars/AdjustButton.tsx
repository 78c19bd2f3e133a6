/*
 * Lets the user adjust a picture or video with sliders whose values live in a shared session, not
 * in the components. The button starts a session for its node with openAdjust and reads it back
 * from useAdjustStore; the panel draws that session and sends each change to the adjustSession
 * services. Done and dismissing the flyout both go through requestCloseAdjust, and the flyout
 * stays open until the session is gone, which leaves room to show progress or a failed save.
 */
import { ADJUST_RANGES, type AdjustKey, isNeutralAdjust } from '@shared/media/adjust/adjustValues';
import { readImageAdjust } from '@shared/media/adjust/nodeAdjust';
import type { PresetNode } from '@shared/presets/node';
import { SlidersHorizontal } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { Button, InlineNotice, ProgressBar, useLastDefined } from '@/components/ui';
import {
  openAdjust,
  requestCloseAdjust,
  resetAdjust,
  setAdjustValue,
  setShowOriginal,
} from '@/services/editor/adjust/adjustSession';
import { type AdjustSession, useAdjustStore } from '@/stores/editor/adjustStore';
import { FlyoutButton } from '../controls/FlyoutButton';
import { SliderControl } from '../controls/SliderControl';
import { Section } from '../controls/sections';

/**
 * The order here is the order on screen, for sections and sliders alike. Each key picks both its
 * range in ADJUST_RANGES and its value in the session. The type does not demand completeness, so a
 * new AdjustKey gets no slider until a row is added.
 */
const ADJUST_GROUPS: Record<string, [key: AdjustKey, label: string][]> = {
  Light: [
    ['exposure', 'Exposure'],
    ['brightness', 'Brightness'],
    ['contrast', 'Contrast'],
    ['highlights', 'Highlights'],
    ['shadows', 'Shadows'],
    ['blackPoint', 'Black point'],
  ],
  Color: [
    ['saturation', 'Saturation'],
    ['vibrance', 'Vibrance'],
    ['warmth', 'Warmth'],
    ['tint', 'Tint'],
  ],
  Effects: [['vignette', 'Vignette']],
};

const HOLD_ORIGINAL_KEYS = [' ', 'Enter'];

/**
 * Marks the direction away from neutral: 12 becomes +12, 0 stays 0 and -12 keeps its own sign.
 */
const formatSignedValue = (value: number) => (value > 0 ? `+${value}` : String(value));

/**
 * Shows the original for as long as the button is held, by pointer or by key. Leaving, cancelling
 * and losing focus count as letting go too, because a pointer lifted elsewhere, or a key released
 * after focus has moved, sends no up event here and the original would stay on show.
 */
function HoldOriginalButton() {
  // Also runs when a pointer merely passes over the button, so it sets a fixed false instead of
  // toggling.
  const release = () => setShowOriginal(false);

  function onKey(event: KeyboardEvent) {
    // Other keys, Tab among them, keep their usual effect.
    if (!HOLD_ORIGINAL_KEYS.includes(event.key)) return;

    // Stops Space from scrolling and the browser from turning the key into a click.
    event.preventDefault();
    // A held key repeats its keydown; the repeats carry no news and are dropped. The one handler
    // serves both events, so the type decides between showing and hiding.
    if (!event.repeat) setShowOriginal(event.type === 'keydown');
  }

  return (
    <Button
      variant="ghost"
      data-tour="preseteditor.adjust-compare"
      onPointerDown={() => setShowOriginal(true)}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onBlur={release}
      onKeyDown={onKey}
      onKeyUp={onKey}
    >
      Hold to see original
    </Button>
  );
}

/**
 * While the session is saving, the sliders and Reset all are disabled, but the original can still
 * be held up for comparison. A null progress means there is no figure yet and draws no bar,
 * whereas 0 already draws one.
 */
function AdjustPanel({ values, status, progress }: AdjustSession) {
  const isSaving = status === 'saving';

  // A key missing from values reads as 0, which is also where the fill starts and what a slider
  // resets to, so empty values show every slider at neutral. After a failure the status is 'error'
  // and no longer 'saving', which enables the sliders and Done for another try.
  return (
    <div data-tour="preseteditor.adjust-popover" className="flex min-h-0 flex-col divide-y">
      <div className="flex h-11 shrink-0 items-center justify-between pr-2 pl-3">
        <h2 className="font-semibold">Adjust</h2>
        <Button
          variant="text"
          size="sm"
          data-tour="preseteditor.adjust-reset-all"
          disabled={isSaving || isNeutralAdjust(values)}
          onClick={resetAdjust}
        >
          Reset all
        </Button>
      </div>

      <div className="max-h-[calc(100vh-176px)] divide-y overflow-y-auto *:p-3">
        {Object.entries(ADJUST_GROUPS).map(([title, sliders]) => (
          <Section key={title} title={title}>
            {sliders.map(([key, label]) => (
              <SliderControl
                key={key}
                {...ADJUST_RANGES[key]}
                label={label}
                showTooltip={false}
                fillOrigin={0}
                resetTo={0}
                formatValue={formatSignedValue}
                disabled={isSaving}
                value={values[key] ?? 0}
                onChange={(value) => setAdjustValue(key, value)}
              />
            ))}
          </Section>
        ))}
      </div>

      <div className="flex flex-wrap justify-between gap-2 p-2">
        {status === 'error' && (
          <InlineNotice tone="error" role="alert" className="w-full">
            Couldn't save the adjusted picture. Try again.
          </InlineNotice>
        )}
        {isSaving && progress !== null && <ProgressBar label="Saving" value={progress} />}
        <HoldOriginalButton />
        <Button
          data-tour="preseteditor.adjust-done"
          loading={isSaving}
          onClick={() => void requestCloseAdjust()}
        >
          Done
        </Button>
      </div>
    </div>
  );
}

/** Open exactly while the node is being adjusted. However it is closed, the adjustment is kept. */
export function AdjustButton({ node }: { node: PresetNode }) {
  // A session that belongs to another node counts as none, so only the button of the adjusted node
  // opens. The selector returns the stored object itself, not a copy, and so causes a render only
  // when the session is replaced.
  const session = useAdjustStore((state) => (state.session?.nodeId === node.id ? state.session : null));
  // Keeps the last session at hand so that the panel still has something to draw while the flyout
  // closes.
  const shown = useLastDefined(session);

  // The open state follows the session alone. A request to close does not hide the flyout by
  // itself; it disappears once the session has left the store.
  return (
    <FlyoutButton
      icon={SlidersHorizontal}
      ariaLabel="Adjust"
      label="Adjust"
      dataTour="preseteditor.adjust"
      badge={readImageAdjust(node) !== undefined}
      width={320}
      className="flex flex-col overflow-hidden p-0"
      open={session !== null}
      onOpenChange={(open) => (open ? openAdjust(node.id) : void requestCloseAdjust())}
    >
      {shown && <AdjustPanel {...shown} />}
    </FlyoutButton>
  );
}
