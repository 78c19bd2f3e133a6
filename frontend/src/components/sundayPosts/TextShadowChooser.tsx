/*
 * Lets the user choose no, automatic or custom text shadow, and for custom a strength on a slider.
 * The chooser keeps no choice of its own: the value comes in as a prop and a new one goes out
 * through onChange. Only the slider holds state, the strength under the pointer, which it sends
 * out as spaced previews and hands over once when the drag ends.
 */
import { useEffect, useRef, useState } from 'react';
import { SegmentedControl, Slider } from '@/components/ui';
import { EDIT_POST_TEXTS as TEXTS } from '@/utils/sundayPosts/editor/postEditTexts';
import {
  customLift,
  LIFT_AMOUNT_MAX,
  LIFT_AMOUNT_STEP,
  type TextLift,
} from '@/utils/sundayPosts/picture/textLift';

/**
 * The least time in milliseconds between two previews.
 */
const PREVIEW_EVERY_MS = 150;

const KINDS = [
  { value: 'none', label: TEXTS.liftNone },
  { value: 'auto', label: TEXTS.liftAuto },
  { value: 'custom', label: TEXTS.liftCustom },
] as const;

const HINTS = { none: TEXTS.liftHintNone, auto: TEXTS.liftHintAuto, custom: TEXTS.liftHintCustom };

interface ShadowStrengthSliderProps {
  amount: number;
  onChange(lift: TextLift): void;
  /** Shows a strength that is being tried; null ends that. */
  onPreview?(lift: TextLift | null): void;
  disabled?: boolean;
  dataTour?: string;
}

/** Tells of a strength while it is dragged only now and then, and of the last one when the drag ends. */
function ShadowStrengthSlider({
  amount,
  onChange,
  onPreview,
  disabled,
  dataTour,
}: ShadowStrengthSliderProps) {
  // Null means that no drag is under way and the amount prop is shown.
  const [dragged, setDragged] = useState<number | null>(null);
  // A ref, because neither the timer nor the time of the last preview should cause a render.
  const waiting = useRef<{ timer: number; at: number }>({ timer: 0, at: 0 });

  // A slider that goes away in mid-drag must not send a late preview.
  useEffect(() => () => window.clearTimeout(waiting.current.timer), []);

  function preview(value: number) {
    const { current } = waiting;
    window.clearTimeout(current.timer);
    const show = () => {
      current.at = Date.now();
      onPreview?.(customLift(value));
    };
    // With the last preview at 1000 ms, a change at 1060 waits another 90 ms and one at 1200 shows
    // at once. A newer change replaces the one that waits, so the latest value wins.
    const remaining = current.at + PREVIEW_EVERY_MS - Date.now();
    if (remaining <= 0) show();
    else current.timer = window.setTimeout(show, remaining);
  }

  function change(value: number) {
    // Without a pointer drag, as with the arrow keys, each change is final and skips the preview.
    if (dragged === null) return onChange(customLift(value));
    setDragged(value);
    preview(value);
  }

  function endDrag() {
    // A preview still waiting would otherwise arrive after the final value.
    window.clearTimeout(waiting.current.timer);
    // Blur can follow pointer up, and that second call must not report the strength again.
    if (dragged === null) return;
    setDragged(null);
    // Back at the strength where the drag began there is nothing to change, so only the preview is
    // ended.
    if (dragged === amount) onPreview?.(null);
    else onChange(customLift(dragged));
  }

  const shown = dragged ?? amount;
  return (
    <div className="flex flex-col gap-1">
      <Slider
        value={shown}
        onChange={change}
        max={LIFT_AMOUNT_MAX}
        step={LIFT_AMOUNT_STEP}
        ariaLabel={TEXTS.liftAmountLabel}
        aria-valuetext={TEXTS.liftAmountText(shown)}
        data-tour={dataTour}
        disabled={disabled}
        onPointerDown={() => setDragged(amount)}
        onPointerUp={endDrag}
        onPointerCancel={endDrag}
        onBlur={endDrag}
      />
      <div aria-hidden className="flex justify-between text-caption text-tertiary">
        <span>{TEXTS.liftLighter}</span>
        <span>{TEXTS.liftStronger}</span>
      </div>
    </div>
  );
}

interface TextShadowChooserProps
  extends Pick<ShadowStrengthSliderProps, 'onChange' | 'onPreview' | 'disabled'> {
  value: TextLift;
  /** Where a strength of one's own begins. */
  startAmount?(): number;
  note?: string;
  ariaLabel: string;
  amountTour?: string;
}

export function TextShadowChooser({
  value,
  startAmount,
  note,
  ariaLabel,
  amountTour,
  ...slider
}: TextShadowChooserProps) {
  function choose(kind: TextLift['kind']) {
    if (kind === value.kind) return;
    // Custom is the one kind that carries an amount; without startAmount, customLift is called
    // with undefined.
    slider.onChange(kind === 'custom' ? customLift(startAmount?.()) : { kind });
  }

  return (
    <fieldset disabled={slider.disabled} className="flex min-w-0 flex-col gap-2 disabled:opacity-50">
      <SegmentedControl
        fullWidth
        options={KINDS}
        value={value.kind}
        onChange={choose}
        ariaLabel={ariaLabel}
      />
      {value.kind === 'custom' && (
        <ShadowStrengthSlider {...slider} amount={value.amount} dataTour={amountTour} />
      )}
      <p className="text-caption text-tertiary">{HINTS[value.kind]}</p>
      {note && (
        <p role="status" className="text-caption text-warning">
          {note}
        </p>
      )}
    </fieldset>
  );
}
