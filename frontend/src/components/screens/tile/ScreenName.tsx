/*
 * Shows a screen's name as a button that turns into a text field when clicked. Leaving the field
 * hands the trimmed text to `onRename`, and the parent decides what an empty name means.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import { Icon, TextField, useEscapeLayer } from '@/components/ui';

/**
 * Limits typing in the field. A longer name that is already stored is loaded whole, since
 * `maxLength` does not cut a value set by code.
 */
const MAX_NAME_LENGTH = 30;

interface ScreenNameProps {
  name: string;
  /** Why the name cannot be changed, when it cannot. */
  lockedReason?: string;
  onRename(name: string): void;
}

export function ScreenName({ name, lockedReason, onRename }: ScreenNameProps) {
  // Null means that the name is not being edited. An empty string is a draft like any other, so
  // clearing the field does not close it.
  const [draft, setDraft] = useState<string | null>(null);
  useEscapeLayer(draft !== null, () => setDraft(null));

  // A locked name uses `aria-disabled`, not `disabled`, so the button can still take focus and
  // show the reason as its tooltip. On a click, `??` stops at the reason and no draft is begun.
  if (draft === null) {
    return (
      <button
        type="button"
        aria-disabled={lockedReason !== undefined}
        data-tooltip={lockedReason ?? 'Click to rename'}
        onClick={() => lockedReason ?? setDraft(name)}
        className="flex h-7 max-w-full items-center gap-1.5 rounded-xs text-small font-semibold aria-disabled:cursor-default"
      >
        <span className="truncate">{name}</span>
        {!lockedReason && <Icon icon={Pencil} size={12} color="tertiary" />}
      </button>
    );
  }

  // Enter merely blurs the field, so that saving happens in one place and a name is not handed
  // over twice.
  return (
    <TextField
      autoFocus
      size="sm"
      aria-label="Screen name"
      maxLength={MAX_NAME_LENGTH}
      value={draft}
      onChange={(event) => setDraft(event.target.value)}
      onFocus={(event) => event.target.select()}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.blur()}
      onBlur={() => {
        // `draft` still holds the typed text after this call, because a state change shows up in
        // the next render. “ Hall ” is thus passed on as “Hall”.
        setDraft(null);
        onRename(draft.trim());
      }}
    />
  );
}
