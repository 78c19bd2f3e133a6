/*
 * Offers a text field that takes the focus at once and reports the outcome a single time. Enter,
 * Escape and blur all go through `end`, which decides whether the text is a new name and ignores
 * later calls.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { TextField } from '@/components/ui';
import { markKeyEventHandled } from '@/utils/keyboard';

interface InlineNameFieldProps {
  label: string;
  name: string;
  maxLength?: number;
  className?: string;
  /** Called once: with the trimmed name when it is a new one, else with nothing. */
  onEnd(newName: string | undefined): void;
}

/** Renames in place. Enter and leaving the field save; Escape cancels. */
export function InlineNameField({ label, name, onEnd, ...field }: InlineNameFieldProps) {
  const inputRef = useRef<HTMLInputElement>(null);
  // A ref takes effect at once, so a blur caused by closing the field after Enter or Escape
  // already finds it set.
  const hasEnded = useRef(false);

  useEffect(() => {
    inputRef.current?.focus();
    inputRef.current?.select();
  }, []);

  function end(typed: string): void {
    if (hasEnded.current) return;

    hasEnded.current = true;
    // With the name "Grace", typing " Grace " or only spaces gives undefined, and "Grace 2 " gives
    // "Grace 2".
    onEnd(typed.trim() && typed.trim() !== name ? typed.trim() : undefined);
  }

  function onKeyDown(event: KeyboardEvent<HTMLInputElement>): void {
    // During composition Enter and Escape belong to the input method, so they must not end the
    // renaming.
    if (event.nativeEvent.isComposing || !['Enter', 'Escape'].includes(event.key)) return;

    event.preventDefault();
    markKeyEventHandled(event.nativeEvent);
    // Escape passes the old name, so what was typed is dropped.
    end(event.key === 'Enter' ? event.currentTarget.value : name);
  }

  return (
    <TextField
      {...field}
      ref={inputRef}
      aria-label={label}
      defaultValue={name}
      onKeyDown={onKeyDown}
      onBlur={(event) => end(event.currentTarget.value)}
    />
  );
}
