/*
 * Asks for a rating of one to five stars and hands it to the parent, which takes the card away.
 */
import { Star } from 'lucide-react';
import { useState } from 'react';
import { cn, IconButton } from '@/components/ui';

/**
 * The order sets the score, which is index + 1: "Good" at index 2 is handed over as 3.
 */
const RATINGS = ['Poor', 'Fair', 'Good', 'Very good', 'Excellent'];

export function ChatRatingCard({ onRate }: { onRate(rating: number): void }) {
  // Stars lit under the pointer, 0 for none: 4 lights indexes 0 to 3.
  const [pointed, setPointed] = useState(0);

  return (
    <div className="rounded-lg border border-default bg-surface-2 p-3 text-center">
      <p className="text-small font-semibold">How was this chat?</p>
      <div className="mt-1 flex justify-center" onPointerLeave={() => setPointed(0)}>
        {RATINGS.map((label, index) => (
          <IconButton
            key={label}
            icon={Star}
            size="sm"
            label={label}
            className={cn(index < pointed && 'text-warning')}
            onPointerEnter={() => setPointed(index + 1)}
            onClick={() => onRate(index + 1)}
          />
        ))}
      </div>
    </div>
  );
}
