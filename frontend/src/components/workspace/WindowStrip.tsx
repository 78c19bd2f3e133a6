import { cn } from '@/components/ui';
import { WindowControls } from './WindowControls';

/** Stands in for the top bar where that is gone or covered: the window has no other way to be moved or closed. */
export function WindowStrip({ className }: { className?: string }) {
  return (
    <div className={cn('window-drag fixed inset-x-0 top-0 flex h-11 justify-end', className)}>
      {window.appAPI.platform !== 'darwin' && <WindowControls />}
    </div>
  );
}
