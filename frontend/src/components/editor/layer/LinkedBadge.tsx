/*
 * Marks a linked item with a short badge, whose accessible name and tooltip both carry the full
 * sentence on what it is linked with and where edits take effect.
 */
import { Link2 } from 'lucide-react';
import { Icon } from '@/components/ui';

export function LinkedBadge({ linkedWith }: { linkedWith: string }) {
  const explanation = `Linked with ${linkedWith}. Edit it here and it changes there too.`;

  return (
    <span
      role="img"
      aria-label={explanation}
      data-tooltip={explanation}
      data-tour="preseteditor.layers-linked"
      className="inline-flex shrink-0 items-center gap-1 rounded-xs bg-accent-soft px-1 text-micro font-medium text-accent-text"
    >
      <Icon icon={Link2} size={11} />
      Linked
    </span>
  );
}
