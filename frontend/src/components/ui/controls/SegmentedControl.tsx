/*
 * Shows a row of options and slides a highlight behind the chosen one. The parent owns the value:
 * a click or key calls `onChange`, the new `value` gives a new index, and a layout effect measures
 * that button and moves the highlight. As tabs, the row is a single Tab stop with arrow keys from
 * `tabListKeys`; as toggles, each button is a stop of its own.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { cn } from '../cn';
import { Icon, type IconSource } from '../display/Icon';
import { tabListKeys } from './tabListKeys';

export interface SegmentedOption<Value> {
  /**
   * Must be unique within the row: it is the React key and decides which option is chosen.
   */
  value: Value;
  label: string;
  icon?: IconSource;
  tooltip?: string;
  /** A mark after the label. */
  trailing?: ReactNode;
  dataTour?: string;
}

interface SegmentedControlProps<Value> {
  options: readonly SegmentedOption<Value>[];
  value: Value;
  /**
   * `NoInfer` lets `Value` be settled by `options` and `value`, so the handler's parameter type
   * cannot widen it.
   */
  onChange(value: NoInfer<Value>): void;
  ariaLabel: string;
  semantics?: 'tabs' | 'toggle';
  /** "bar" sits in a track of its own; "plain" is for a row that already has a ground. */
  surface?: 'bar' | 'plain';
  fullWidth?: boolean;
  /** Shows only the icons, with the labels as tooltips. */
  iconsOnly?: boolean;
  dataTour?: string;
  className?: string;
}

export function SegmentedControl<Value extends string | number>({
  options,
  value,
  onChange,
  ariaLabel,
  semantics = 'toggle',
  surface = 'bar',
  fullWidth,
  iconsOnly,
  dataTour,
  className,
}: SegmentedControlProps<Value>) {
  const rowRef = useRef<HTMLDivElement>(null);
  const [highlight, setHighlight] = useState<{ left: number; width: number }>();
  // -1 when nothing matches, which removes the highlight. In tab mode the value must match an
  // option, since only the chosen tab has `tabIndex` 0.
  const chosenIndex = options.findIndex((option) => option.value === value);
  const isTabs = semantics === 'tabs';

  // A layout effect runs before the browser paints, so the highlight is already in place in the
  // first frame.
  useLayoutEffect(() => {
    const row = rowRef.current;
    // Picks the button by position, which holds while each option renders exactly one: a button
    // inside `trailing` would shift the count.
    const chosen = row?.querySelectorAll('button')[chosenIndex];
    if (!row || !chosen) return setHighlight(undefined);

    // `offsetLeft` counts from the row because the row is `relative`; without that class the
    // highlight would be misplaced.
    const measure = () => setHighlight({ left: chosen.offsetLeft, width: chosen.offsetWidth });
    const observer = new ResizeObserver(measure);
    measure();
    // The row is watched for a change of available width, the button for a change of its own size,
    // such as a longer label.
    observer.observe(row);
    observer.observe(chosen);
    return () => observer.disconnect();
  }, [chosenIndex]);

  const values = options.map((option) => option.value);
  // With three tabs and the last one active, ArrowRight gives (2 + 1 + 3) % 3 = 0 and wraps to the
  // first.
  const rowRole = isTabs
    ? { role: 'tablist', onKeyDown: tabListKeys(values, value, onChange) }
    : { role: 'group' };

  return (
    <div
      ref={rowRef}
      {...{ ...rowRole, 'aria-label': ariaLabel }}
      data-tour={dataTour}
      className={cn(
        'relative rounded-md p-0.5',
        fullWidth ? 'flex w-full' : 'inline-flex max-w-full',
        surface === 'bar' && 'bg-pressed dark:bg-surface-0/70',
        className,
      )}
    >
      {highlight && (
        <span
          style={highlight}
          className={cn(
            'absolute inset-y-0.5 rounded-sm transition-[left,width] duration-(--anim-fast) ease-spring',
            surface === 'bar' ? 'bg-surface-1 shadow-control dark:bg-surface-4' : 'bg-pressed',
          )}
        />
      )}
      {options.map((option, index) => {
        const chosen = index === chosenIndex;
        const role = isTabs
          ? { role: 'tab', 'aria-selected': chosen, tabIndex: chosen ? 0 : -1 }
          : { 'aria-pressed': chosen };

        // `relative` makes the button paint above the absolutely placed highlight. With
        // `iconsOnly` the label stays in the page for screen readers.
        return (
          <button
            key={option.value}
            type="button"
            {...role}
            data-tour={option.dataTour}
            data-tooltip={option.tooltip ?? (iconsOnly ? option.label : undefined)}
            onClick={() => onChange(option.value)}
            className={cn(
              'relative flex h-6.5 min-w-0 items-center justify-center gap-1.5 rounded-sm text-control font-medium transition-colors',
              iconsOnly ? 'px-1.5' : 'px-2.5',
              fullWidth && 'flex-auto',
              chosen ? 'text-primary' : 'text-secondary hover:text-primary',
            )}
          >
            {option.icon && <Icon icon={option.icon} size={14} />}
            <span className={iconsOnly ? 'sr-only' : 'truncate'}>{option.label}</span>
            {option.trailing}
          </button>
        );
      })}
    </div>
  );
}
