/*
 * A text field for a whole number that lets the user pass through unfinished text while typing.
 * Numbers in range reach the parent at once; others stay in a local draft with an error shown, and
 * are clamped or dropped on leaving the field.
 */
import { MAX_MIDI_VALUE } from '@shared/midi/setup';
import { clamp } from '@shared/utils/clamp';
import { useState } from 'react';
import { TextField } from '@/components/ui';

interface MidiNumberFieldProps {
  label: string;
  value: number;
  onChange(value: number): void;
  min?: number;
  /** Shown at the end of the field. */
  note?: string;
}

/**
 * Gives null for empty or mixed text such as "12a". A minus sign is accepted, so "-3" is a number
 * that can be clamped later.
 */
const wholeNumberOf = (text: string) => (/^\s*-?\d+\s*$/.test(text) ? Number(text) : null);

export function MidiNumberField({ label, value, onChange, min = 0, note }: MidiNumberFieldProps) {
  /** What is being typed. It gives way when the value is changed from outside. */
  const [draft, setDraft] = useState<{ text: string; value: number } | null>(null);
  // The draft counts only while the value it was stored with is still the current one.
  const text = draft?.value === value ? draft.text : String(value);
  const typed = wholeNumberOf(text);
  const rule = `Use a number from ${min} to ${MAX_MIDI_VALUE}.`;

  const fits = (number: number | null): number is number =>
    number !== null && number >= min && number <= MAX_MIDI_VALUE;

  function type(nextText: string) {
    const number = wholeNumberOf(nextText);

    // Stores the number about to be reported, so typing "07" keeps that text once the parent
    // passes 7 back.
    setDraft({ text: nextText, value: fits(number) ? number : value });
    if (fits(number)) onChange(number);
  }

  function leave() {
    setDraft(null);
    // With min 1, leaving "0" reports 1. Empty text reports nothing and the field returns to the
    // current value.
    if (typed !== null && typed !== value) onChange(clamp(typed, min, MAX_MIDI_VALUE));
  }

  return (
    <TextField
      size="sm"
      inputMode="numeric"
      className="w-24"
      label={label}
      value={text}
      aria-description={rule}
      error={!fits(typed) && <span className="whitespace-nowrap">{rule}</span>}
      trailing={note && fits(typed) && <span className="shrink-0 text-caption text-tertiary">{note}</span>}
      onChange={(event) => type(event.target.value)}
      onBlur={leave}
    />
  );
}
