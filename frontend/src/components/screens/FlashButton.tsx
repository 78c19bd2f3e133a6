/*
 * A button that calls `onFlash` and stays lit for a second as a sign that the click was taken.
 */
import { Zap } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Button, cn } from '@/components/ui';

const LIT_MS = 1000;

export function FlashButton({ onFlash, className }: { onFlash(): void; className?: string }) {
  const [isLit, setLit] = useState(false);

  // Another click while lit calls `onFlash` again but leaves `isLit` as it is, so the second still
  // counts from the first click. The cleanup stops the timer if the button goes away earlier.
  useEffect(() => {
    if (!isLit) return;

    const timer = setTimeout(() => setLit(false), LIT_MS);
    return () => clearTimeout(timer);
  }, [isLit]);

  return (
    <Button
      size="sm"
      variant={isLit ? 'primary' : 'secondary'}
      icon={Zap}
      title="Flash this screen to find it"
      className={cn('h-7 px-2', isLit && 'border border-transparent', className)}
      onClick={() => {
        setLit(true);
        onFlash();
      }}
    >
      Flash
    </Button>
  );
}
