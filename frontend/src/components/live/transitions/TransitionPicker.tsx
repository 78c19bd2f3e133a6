/*
 * Edits the transition lengths kept in the transitions store. While linked, one slider is offered
 * under a general name; unlinking renames it for text and objects and opens a second one for the
 * background video. Each edit, the link switch and the reset included, runs inside
 * changeTransitions instead of calling the store directly. The sliders keep no value of their own
 * and show what the store returns.
 */
import { Link2, Link2Off } from 'lucide-react';
import { useId } from 'react';
import { Button, Disclosure, IconButton, SnapSlider } from '@/components/ui';
import { changeTransitions } from '@/services/live/changeTransitions';
import { effectiveBackgroundCrossfadeMs, useTransitionsStore } from '@/stores/live/transitionsStore';

/**
 * Values are milliseconds. The slider's step is 1, so lengths between these stops can also be
 * chosen; the snap threshold of 60 belongs to the same scale.
 */
const STOPS = [
  { value: 0, label: 'Cut' },
  { value: 300, label: 'Quick' },
  { value: 600, label: 'Smooth' },
  { value: 1000, label: 'Slow' },
  { value: 2000, label: 'Gentle' },
];

/**
 * Number drops the trailing zeros that toFixed leaves: 300 becomes "0.30" and then "0.3 s", 1000
 * becomes "1 s", and 1234 is rounded to "1.23 s".
 */
const formatLength = (ms: number) => `${Number((ms / 1000).toFixed(2))} s`;

export function TransitionPicker() {
  const transitions = useTransitionsStore();
  const isLinked = transitions.transitionsLinked;
  // Ties the link button to the section it opens, for aria-controls. That section is open when the
  // link is off, hence the negated aria-expanded.
  const backgroundId = useId();

  return (
    <div className="flex flex-col gap-2 p-3">
      <div className="flex items-center justify-between">
        <h2 className="font-semibold text-control">Transitions</h2>
        <IconButton
          size="sm"
          icon={isLinked ? Link2 : Link2Off}
          label="Link transition durations"
          title={
            isLinked
              ? 'Text & video linked — click to set separately'
              : 'Text & video separate — click to link'
          }
          aria-pressed={isLinked}
          aria-expanded={!isLinked}
          aria-controls={backgroundId}
          onClick={() => changeTransitions(() => transitions.setTransitionsLinked(!isLinked))}
        />
      </div>

      <div>
        <LengthSlider
          caption={isLinked ? undefined : 'Text & objects'}
          name={isLinked ? 'Transition speed' : 'Text and objects transition speed'}
          value={transitions.durationMs}
          onChange={transitions.setDurationMs}
        />
        <Disclosure id={backgroundId} open={!isLinked}>
          <LengthSlider
            caption="Background video"
            name="Background video cross-fade length"
            value={effectiveBackgroundCrossfadeMs(transitions)}
            onChange={transitions.setBackgroundCrossfadeMs}
          />
        </Disclosure>
      </div>

      <Button
        size="sm"
        variant="ghost"
        className="self-end"
        onClick={() => changeTransitions(transitions.resetToDefaults)}
      >
        Reset
      </Button>
    </div>
  );
}

interface LengthSliderProps {
  /**
   * Left out while linked, when a single slider needs no visible heading; name still labels it for
   * assistive technology.
   */
  caption?: string;
  name: string;
  value: number;
  /**
   * Takes the bare store setter. The slider wraps the call in changeTransitions itself, so callers
   * should not wrap it again.
   */
  onChange(ms: number): void;
}

function LengthSlider({ caption, name, value, onChange }: LengthSliderProps) {
  return (
    <div className="pb-2">
      {caption && <p className="pb-1 text-caption text-secondary">{caption}</p>}
      <SnapSlider
        ariaLabel={name}
        stops={STOPS}
        step={1}
        snapThreshold={60}
        formatValue={formatLength}
        value={value}
        onChange={(ms) => changeTransitions(() => onChange(ms))}
      />
    </div>
  );
}
