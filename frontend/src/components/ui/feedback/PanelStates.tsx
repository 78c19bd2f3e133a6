/*
 * Provides the views that stand in for a panel's content while it is empty, failed or loading. The
 * error view is the empty view with a fixed icon and an optional retry button, and the loading
 * view shares its centring. The delayed placeholder instead fills the space with skeleton blocks
 * once a short wait has passed.
 */
import { CircleAlert, RotateCw } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { cn } from '../cn';
import { Button } from '../controls/Button';
import { Icon, type IconSource } from '../display/Icon';
import { Spinner } from './Spinner';

const CENTRED = 'flex h-full min-h-0 w-full flex-1 flex-col items-center justify-center p-5 text-center';
const PLACEHOLDER_DELAY_MS = 150;

interface EmptyStateProps {
  icon?: IconSource;
  title: string;
  description?: ReactNode;
  /** The button or two that lead out of the empty state. */
  action?: ReactNode;
  className?: string;
}

export function EmptyState({ icon, title, description, action, className }: EmptyStateProps) {
  return (
    <div className={cn(CENTRED, className)}>
      {icon && (
        <span className="mb-3 grid size-11 shrink-0 place-items-center rounded-lg border bg-surface-2 text-tertiary">
          <Icon icon={icon} />
        </span>
      )}
      <p className="max-w-full text-small font-medium wrap-anywhere text-primary">{title}</p>
      {description && (
        <div className="mt-1 max-w-80 text-control text-balance text-tertiary">{description}</div>
      )}
      {action && <div className="mt-4 flex flex-wrap justify-center gap-2">{action}</div>}
    </div>
  );
}

export function ErrorState({
  onRetry,
  action,
  ...state
}: Omit<EmptyStateProps, 'icon'> & { onRetry?(): void }) {
  // With neither a retry nor an action this stays falsy, and the empty view leaves out its button
  // row. A fragment built regardless would count as content and leave an empty row with a margin.
  const waysOut = (onRetry || action) && (
    <>
      {onRetry && (
        <Button size="sm" variant="secondary" icon={RotateCw} onClick={onRetry}>
          Try again
        </Button>
      )}
      {action}
    </>
  );

  // `contents` takes the alert wrapper out of the layout, so the view inside still stretches
  // within the panel. The icon goes in as a finished element because EmptyState has no status
  // setting, and Icon returns elements untouched, so the error colour survives.
  return (
    <div role="alert" className="contents">
      <EmptyState {...state} icon={<Icon icon={CircleAlert} status="error" />} action={waysOut} />
    </div>
  );
}

export function LoadingState({ label, className }: { label: string; className?: string }) {
  // The label goes to the spinner too, so the visible copy is hidden from assistive technology to
  // avoid reading it twice.
  return (
    <div className={cn(CENTRED, 'gap-3', className)}>
      <Spinner color="secondary" label={label} />
      <p aria-hidden className="text-control text-tertiary">
        {label}
      </p>
    </div>
  );
}

export function Skeleton({ className }: { className?: string }) {
  return <div aria-hidden className={cn('animate-skeleton rounded-md bg-surface-3', className)} />;
}

/** A placeholder that a quick load never shows. */
export function DelayedLoadingIndicator({ label, className }: { label: string; className?: string }) {
  const [isSlow, setSlow] = useState(false);

  useEffect(() => {
    // A load that ends after 100 ms unmounts this before the 150 ms are up, and the cleanup
    // cancels the timer.
    const timer = setTimeout(() => setSlow(true), PLACEHOLDER_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);

  // The labelled status element is there from the first drawing and holds the space; only the
  // blocks wait.
  return (
    <div role="status" aria-label={label} className={cn('size-full', className)}>
      {isSlow && (
        <div data-testid="editor-loading-blocks" className="flex h-full animate-fade-in flex-col gap-4 p-5">
          <Skeleton className="h-8 w-1/3" />
          <Skeleton className="min-h-24 flex-1" />
        </div>
      )}
    </div>
  );
}
