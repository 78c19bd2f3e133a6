import { useEffect, useState } from 'react';
import { cn } from '@/components/ui';
import { useNotificationStore } from '@/stores/notifications/notificationStore';
import { ToastCard } from './ToastCard';

function useWindowBlurred(): boolean {
  const [blurred, setBlurred] = useState(false);

  useEffect(() => {
    const listening = new AbortController();
    window.addEventListener('blur', () => setBlurred(true), listening);
    window.addEventListener('focus', () => setBlurred(false), listening);
    return () => listening.abort();
  }, []);

  return blurred;
}

export function ToastStack() {
  const toasts = useNotificationStore((state) => state.toasts);
  const hasBanner = useNotificationStore((state) => state.banner !== null);
  const blurred = useWindowBlurred();
  if (toasts.length === 0) return null;

  return (
    <div
      className={cn(
        'pointer-events-none fixed right-4 flex flex-col items-end gap-2',
        // A prompt in the same corner must stay answerable beside a notice that never leaves.
        '[body:has([data-corner-prompt])_&]:right-96',
        // Help opens there as well, and a notice tells what became of its report.
        '[body:has([data-help])_&]:right-120!',
        // Beside the card in the middle of the window, not over it.
        '[body:has([data-sign-in])_&]:max-w-[calc(50vw-234px)]',
        // The list of recent messages opens in the same place.
        '[body:has([data-message-history][aria-expanded=true])_&]:invisible',
        // A large dialog's own buttons lie in that corner too, and so does AutoPilot's microphone.
        hasBanner ? 'top-38' : 'top-[anchor(--mic-area_bottom,4rem)] [body:has([aria-modal=true])_&]:top-38',
      )}
    >
      {toasts.map((toast) => (
        <ToastCard key={toast.id} toast={toast} paused={blurred} />
      ))}
    </div>
  );
}
