/*
 * Text inputs with an optional label, a note below, an icon and trailing content. Field lays out
 * the label and the note around the input, while controlProps gives the input the matching id and
 * aria attributes. SearchField builds on TextField, adding a search icon and a button that clears
 * the text.
 */
import { Search, X } from 'lucide-react';
import { type ComponentProps, type ReactNode, useId } from 'react';
import { cn } from '../cn';
import { IconButton } from '../controls/IconButton';
import { Icon, type IconSource } from '../display/Icon';

export const FIELD_FRAME =
  'rounded-md border border-default bg-surface-1 text-control text-primary transition dark:bg-surface-0/60';

/**
 * Kept apart from the frame, which the dropdown's button uses without these. The focus-within
 * rules light the frame when the input inside it has the focus.
 */
const FIELD_STATES =
  'hover:border-strong focus-within:border-focus focus-within:ring-2 focus-within:ring-focus/25 focus-within:hover:border-focus';

interface FieldProps {
  /** Shown above the field. Without it, give an `aria-label`. */
  label?: string;
  hint?: ReactNode;
  /**
   * Takes the place of the hint while it is set, and is announced as an alert.
   */
  error?: ReactNode;
  /** For the whole field, not the input inside it. */
  className?: string;
}

/**
 * The note's id must stay the same as the one controlProps builds, or the input loses its
 * description.
 */
function Field({
  id,
  label,
  hint,
  error,
  className,
  children,
}: FieldProps & { id: string; children: ReactNode }) {
  return (
    <div className={cn('flex min-w-0 flex-col gap-1.5', className)}>
      {label && (
        <label htmlFor={id} className="text-caption font-medium text-secondary">
          {label}
        </label>
      )}
      {children}
      {(error || hint) && (
        <p
          id={`${id}-note`}
          role={error ? 'alert' : undefined}
          className={cn('text-caption', error ? 'text-error' : 'text-tertiary')}
        >
          {error || hint}
        </p>
      )}
    </div>
  );
}

/**
 * For id 'name' with a hint, aria-describedby is 'name-note'; with neither hint nor error it is
 * left out, as no note is drawn. The aria-invalid set here also turns the frame's border to the
 * error colour.
 */
function controlProps(id: string, { hint, error }: FieldProps) {
  return {
    id,
    'aria-invalid': error ? true : undefined,
    'aria-describedby': error || hint ? `${id}-note` : undefined,
  };
}

/**
 * The native size attribute is a number of characters, so it is left out to make room for the
 * named sizes.
 */
interface TextFieldProps extends FieldProps, Omit<ComponentProps<'input'>, 'size'> {
  size?: 'sm' | 'md';
  icon?: IconSource;
  /** A unit or a small button at the field's end. */
  trailing?: ReactNode;
}

export function TextField({
  id,
  label,
  hint,
  error,
  className,
  size = 'md',
  icon,
  trailing,
  ...input
}: TextFieldProps) {
  // Called even when the caller gives an id, because hooks must run on every render.
  const ownId = useId();
  const field = { id: id ?? ownId, label, hint, error, className };

  return (
    <Field {...field}>
      <div
        data-field-frame
        className={cn(
          FIELD_FRAME,
          FIELD_STATES,
          'flex items-center gap-2 has-[input:disabled]:opacity-50 has-aria-invalid:border-error',
          size === 'sm' ? 'h-7 rounded-sm px-2' : 'h-8.5 px-2.5',
        )}
      >
        {icon && <Icon icon={icon} size={14} color="tertiary" />}
        <input
          type="text"
          autoComplete="off"
          dir="auto"
          {...controlProps(field.id, field)}
          {...input}
          className="h-full w-full min-w-0 text-ellipsis outline-none"
        />
        {trailing}
      </div>
    </Field>
  );
}

interface SearchFieldProps extends Omit<TextFieldProps, 'onChange'> {
  value: string;
  onChange(text: string): void;
}

/**
 * The label for screen readers is the placeholder unless the caller passes its own. The clear
 * button shows while there is text, before the caller's trailing content; it cancels mouse down so
 * that the focus stays in the input.
 */
export function SearchField({
  value,
  onChange,
  placeholder = 'Search',
  trailing,
  ...rest
}: SearchFieldProps) {
  return (
    <TextField
      type="search"
      icon={Search}
      spellCheck={false}
      aria-label={placeholder}
      {...rest}
      {...{ value, placeholder }}
      onChange={(event) => onChange(event.target.value)}
      trailing={
        <>
          {value && (
            <IconButton
              icon={X}
              size="xs"
              label="Clear search"
              className="-mr-1"
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => onChange('')}
            />
          )}
          {trailing}
        </>
      }
    />
  );
}
