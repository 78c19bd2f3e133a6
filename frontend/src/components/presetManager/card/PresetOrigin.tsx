/*
 * Draws a small icon that tells where a preset comes from. `originOf` sorts the catalog entry into
 * one of four cases, and `PresetOrigin` turns the result into an image with a spoken name and a
 * tooltip.
 */
import { isBuiltInPresetId } from '@shared/presets/builtIn/builtInIds';
import type { CatalogEntry } from '@shared/presets/library/presetMetadata';
import { HardDrive, Lock, type LucideIcon, Store } from 'lucide-react';
import { cn, Icon } from '@/components/ui';

interface Origin {
  icon: LucideIcon;
  name: string;
  title: string;
  caption?: string;
  colorClass?: string;
}

function originOf({ id, storeId, storeStatus }: CatalogEntry): Origin {
  // Tested first, so a built-in id decides the matter whatever the store fields hold.
  if (isBuiltInPresetId(id)) {
    return {
      icon: Lock,
      name: 'Built-in',
      caption: 'Built-in',
      title: "Built-in preset. It can't be changed or deleted.",
    };
  }
  if (!storeId) {
    return {
      icon: HardDrive,
      name: 'Your design, saved on this device',
      title: 'Your design — saved on this device',
    };
  }

  // Only 'gone' gives the warning. Another status, or none at all, counts as a plain download.
  return storeStatus === 'gone'
    ? {
        icon: Store,
        name: 'No longer in the store',
        title: 'No longer in the store — your downloaded copy still works',
        colorClass: 'text-warning',
      }
    : {
        icon: Store,
        name: 'Downloaded from the store',
        title: 'Downloaded from the store',
        colorClass: 'text-accent-text',
      };
}

export function PresetOrigin({ preset }: { preset: CatalogEntry }) {
  // Only the built-in case has a caption; the others show the icon alone, so `name` has to carry
  // the meaning for screen readers. A case without a colour of its own gets the tertiary one.
  const { icon, name, title, caption, colorClass = 'text-tertiary' } = originOf(preset);

  return (
    <span
      role="img"
      aria-label={name}
      data-tooltip={title}
      className={cn('flex shrink-0 items-center gap-1 text-caption', colorClass)}
    >
      <Icon icon={icon} size={13} />
      {caption}
    </span>
  );
}
