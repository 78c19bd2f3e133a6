/*
 * Lays out the settings inside an editor flyout: titled sections with a rule between them, rows of
 * a label and its control, and folds that open on request. None of these components keeps its own
 * on or open state. A switch or fold reports the wanted state through its callback and changes
 * when the parent passes the new value back.
 */
import { ChevronDown } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { useId } from 'react';
import { cn, Disclosure, Icon, ToggleSwitch } from '@/components/ui';

/** Stacks the sections of a flyout, with a rule between them. */
export function SectionStack(props: ComponentProps<'div'>) {
  // The class name follows the spread, so one passed in the props is replaced, not merged.
  return <div {...props} className="-m-3 divide-y *:p-3" />;
}

interface SectionProps {
  title: string;
  /** A control at the end of the title row. */
  action?: ReactNode;
  dataTour?: string;
  children?: ReactNode;
}

/**
 * The title serves twice, as the visible heading and as the accessible name of the group.
 */
export function Section({ title, action, dataTour, children }: SectionProps) {
  return (
    <div role="group" aria-label={title} data-tour={dataTour} className="flex flex-col gap-2">
      <div className="flex min-h-5 items-center justify-between gap-2">
        <h3 className="text-control font-semibold">{title}</h3>
        {action}
      </div>
      {children}
    </div>
  );
}

/** A section whose controls exist only while its switch is on. */
export function SwitchedSection({
  isOn,
  onToggle,
  children,
  ...section
}: Omit<SectionProps, 'action'> & { isOn: boolean; onToggle(isOn: boolean): void }) {
  // Switching off unmounts the children, so state they hold themselves is lost. The switch takes
  // the action slot, which is why the props leave `action` out.
  return (
    <Section {...section} action={<ToggleSwitch label={section.title} checked={isOn} onChange={onToggle} />}>
      {isOn && children}
    </Section>
  );
}

export function FieldRow({ label, children }: { label: string; children?: ReactNode }) {
  return (
    <div className="flex min-h-7 items-center justify-between gap-3">
      <span className="shrink-0 text-caption text-secondary">{label}</span>
      {children}
    </div>
  );
}

interface FoldProps {
  label: string;
  open: boolean;
  /**
   * Receives the wanted state, the opposite of the `open` prop.
   */
  onToggle(open: boolean): void;
  disabled?: boolean;
  dataTour?: string;
  children: ReactNode;
}

/** Settings that are out of the way until they are asked for. */
export function Fold({ label, open, onToggle, disabled, dataTour, children }: FoldProps) {
  // Ties the button's `aria-controls` to the panel it opens, and stays unique when several folds
  // are on the page.
  const id = useId();
  // A disabled fold is drawn closed even when `open` is true. The parent's value is left alone, so
  // the fold opens again once it is enabled.
  const isExpanded = open && !disabled;

  return (
    <div>
      <button
        type="button"
        aria-expanded={isExpanded}
        aria-controls={id}
        data-tour={dataTour}
        disabled={disabled}
        onClick={() => onToggle(!open)}
        className="flex h-6 w-full items-center justify-between rounded-xs text-caption font-medium text-secondary enabled:hover:text-primary disabled:opacity-50"
      >
        {label}
        <Icon
          icon={ChevronDown}
          size={14}
          className={cn('transition-transform', isExpanded && 'rotate-180')}
        />
      </button>
      <Disclosure id={id} open={isExpanded} className="-mx-1">
        <div className="flex flex-col gap-2 p-1">{children}</div>
      </Disclosure>
    </div>
  );
}
