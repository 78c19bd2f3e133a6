/*
 * Shows a short message that fades and removes itself. The store holds the current flash, and the
 * pill runs two timers from the moment it mounts: one starts the fade, the other clears the store,
 * which takes the pill away.
 */
import { Check } from 'lucide-react';
import { useEffect, useState } from 'react';
import { cn } from '@/components/ui';
import { useNotificationStore } from '@/stores/notifications/notificationStore';

const FADE_AT_MS = 1200;
/**
 * Leaves 200 ms after the fade begins. A longer fade-out animation would be cut off unless this
 * moves too.
 */
const GONE_AT_MS = 1400;

export function FlashMessage() {
  const flash = useNotificationStore((state) => state.flash);
  // Keyed by nonce, so a new flash with the same words still mounts a new pill with a full showing
  // time.
  return flash && <FlashPill key={flash.nonce} message={flash.message} />;
}

function FlashPill({ message }: { message: string }) {
  const [fading, setFading] = useState(false);

  useEffect(() => {
    const timers = [
      setTimeout(() => setFading(true), FADE_AT_MS),
      setTimeout(useNotificationStore.getState().clearFlash, GONE_AT_MS),
    ];
    // Without this, the timers of a replaced pill would clear the newer flash too early.
    return () => timers.forEach(clearTimeout);
  }, []);

  return (
    <div
      role="status"
      className={cn(
        'pointer-events-none fixed right-6 bottom-20 flex h-10 items-center gap-2 rounded-full border border-default bg-raised pr-4 pl-2.5 text-control font-medium shadow-popover',
        fading ? 'animate-fade-out' : 'animate-rise-in',
      )}
    >
      <span className="grid size-5 place-items-center rounded-full bg-success text-inverse">
        <Check aria-hidden size={12} strokeWidth={3} />
      </span>
      {message}
    </div>
  );
}
