/*
 * A dropdown with a visible label above it. The generated id ties the label to the control, and
 * the remaining props go straight to the dropdown.
 */
import { useId } from 'react';
import { cn, DropdownSelect, type SelectOption } from '@/components/ui';

interface SelectFieldProps<Value> {
  label: string;
  value: Value;
  options: readonly SelectOption<Value>[];
  /**
   * NoInfer makes value and options decide the type, so a handler can't widen it to something the
   * options don't contain.
   */
  onChange(value: NoInfer<Value>): void;
  disabled?: boolean;
  className?: string;
}

export function SelectField<Value extends string | number>({
  label,
  className,
  ...select
}: SelectFieldProps<Value>) {
  const id = useId();

  return (
    <div className={cn('flex min-w-0 flex-col gap-1.5', className)}>
      <label htmlFor={id} className="text-caption font-medium text-secondary">
        {label}
      </label>
      <DropdownSelect {...select} id={id} size="sm" ariaLabel={label} className="w-full" />
    </div>
  );
}
