import type { ComponentProps } from 'react';

interface RowTitleProps extends ComponentProps<'button'> {
  title: string;
  /** Whether pressing it does something. The other props are the button's. */
  isButton: boolean;
}

/** What a row of the checklist is called. */
export function RowTitle({ title, isButton, ...props }: RowTitleProps) {
  const text = (
    <span dir="auto" className="truncate text-left text-control font-medium">
      {title}
    </span>
  );
  if (!isButton) return text;

  return (
    <button
      type="button"
      className="flex max-w-full self-start rounded-xs text-left transition-colors hover:text-primary"
      {...props}
    >
      {text}
    </button>
  );
}
