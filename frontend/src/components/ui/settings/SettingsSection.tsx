/*
 * Lays out a settings page from plain building blocks that hold no settings themselves. A stack
 * spaces the sections, a section puts a heading above its content and by default wraps that in a
 * card, and the card draws dividers between its direct children, which are usually rows. Values
 * and handlers arrive inside the nodes that the caller passes.
 */
import { type ComponentProps, type ReactNode, useId } from 'react';
import { cn } from '../cn';

/** The padded column of sections that a settings page is. */
export function SettingsPanelStack({ className, ...rest }: ComponentProps<'div'>) {
  // The className is taken out before the spread and merged with the base classes, so a caller
  // adds to the layout instead of replacing it.
  return <div {...rest} className={cn('flex flex-col gap-7 py-6 pr-5 pl-7', className)} />;
}

export function SettingsCard({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div {...rest} className={cn('divide-y overflow-hidden rounded-lg border bg-surface-2', className)} />
  );
}

interface SettingsSectionProps {
  title: string;
  description?: ReactNode;
  action?: ReactNode;
  /**
   * Set to false when the children should stand without the border and dividers of a card.
   */
  card?: boolean;
  id?: string;
  dataTour?: string;
  children: ReactNode;
}

export function SettingsSection({
  title,
  description,
  action,
  card = true,
  id,
  dataTour,
  children,
}: SettingsSectionProps) {
  // Unique to each instance, so several sections on one page can each be named by their own
  // heading.
  const titleId = useId();

  return (
    <section id={id} aria-labelledby={titleId} data-tour={dataTour} className="flex flex-col gap-2.5">
      <div className="flex items-end justify-between gap-4">
        <div className="min-w-0">
          <h3 id={titleId} className="text-small font-semibold">
            {title}
          </h3>
          {description && <p className="mt-0.5 text-caption text-tertiary">{description}</p>}
        </div>
        {action}
      </div>
      {card ? <SettingsCard>{children}</SettingsCard> : children}
    </section>
  );
}

interface SettingsRowProps {
  label: ReactNode;
  description?: ReactNode;
  control?: ReactNode;
  /**
   * The id of the control that the label belongs to.
   */
  htmlFor?: string;
  children?: ReactNode;
}

export function SettingsRow({ label, description, control, htmlFor, children }: SettingsRowProps) {
  // With an id the text is a real label, so clicking it reaches the control. Without one a div is
  // used, and the undefined htmlFor adds no attribute.
  const Label = htmlFor ? 'label' : 'div';

  return (
    <div className="flex flex-col gap-3 px-4 py-3">
      <div className="flex min-h-7 flex-wrap items-center gap-x-6 gap-y-2">
        <div className="min-w-0 flex-1 basis-36">
          <Label htmlFor={htmlFor} className="text-control font-medium">
            {label}
          </Label>
          {description && <div className="mt-0.5 text-caption text-tertiary">{description}</div>}
        </div>
        {control && <div className="flex shrink-0 items-center gap-2">{control}</div>}
      </div>
      {children}
    </div>
  );
}
