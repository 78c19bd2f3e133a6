/*
 * Draws a list of rows of which one can be chosen, as native radio buttons in a fieldset whose
 * legend is for screen readers. The parent holds the checked id and gets the new one through
 * onChoose.
 */
import { Fragment, type ReactNode, useId } from 'react';
import { cn } from '../cn';

export interface RadioChoice<Id> {
  id: Id;
  label: string;
  detail?: ReactNode;
  /**
   * Sits inside the label, so a click on plain content here chooses the row.
   */
  trailing?: ReactNode;
  /**
   * Drawn after the label, so clicks here do not choose the row.
   */
  below?: ReactNode;
}

interface RadioChoiceListProps<Id> {
  legend: string;
  choices: readonly RadioChoice<Id>[];
  /**
   * Null, undefined or an unknown id leaves no row checked.
   */
  checkedId: Id | null | undefined;
  onChoose(id: Id): void;
  className?: string;
}

export function RadioChoiceList<Id extends string>({
  legend,
  choices,
  checkedId,
  onChoose,
  className,
}: RadioChoiceListProps<Id>) {
  // Browsers group radios by name; a name of its own keeps two lists on a page from unchecking
  // each other.
  const group = useId();

  return (
    <fieldset className={cn('relative min-w-0', className)}>
      <legend className="sr-only">{legend}</legend>
      {choices.map(({ id, label, detail, trailing, below }) => (
        <Fragment key={id}>
          <label className="flex cursor-pointer items-center gap-3 px-4 py-3 transition-colors not-last:border-b hover:bg-hover">
            <input
              type="radio"
              name={group}
              checked={id === checkedId}
              onChange={() => onChoose(id)}
              className="size-4 shrink-0 appearance-none rounded-full border border-strong transition-colors checked:border-5 checked:border-accent checked:bg-white"
            />
            <span className="min-w-0 flex-1">
              <span title={label} className="block truncate text-control font-medium">
                {label}
              </span>
              {detail && <span className="mt-0.5 block text-caption text-tertiary">{detail}</span>}
            </span>
            {trailing}
          </label>
          {below}
        </Fragment>
      ))}
    </fieldset>
  );
}
