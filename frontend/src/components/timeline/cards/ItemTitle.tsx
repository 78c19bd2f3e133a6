/*
 * Shows a title as text, or as a text field while the store names this item as the one being
 * renamed. Enter, Escape and a click elsewhere all end in the field's blur, so finish is the one
 * place where a rename is saved and closed.
 */
import type { KeyboardEvent } from 'react';
import { cn, TextField } from '@/components/ui';
import { commitPendingTimelineHistory } from '@/stores/timelineHistory';
import { useUnifiedStore } from '@/stores/unifiedStore';

/** An item's title, which turns into a field while it is being renamed. */
export function ItemTitle({
  itemId,
  title,
  className,
}: {
  itemId: string;
  title: string;
  className?: string;
}) {
  const isRenaming = useUnifiedStore((state) => state.gridView.renamingItemId === itemId);
  if (!isRenaming)
    return (
      <span dir="auto" className={cn('truncate text-control font-semibold', className)}>
        {title}
      </span>
    );

  function finish(newTitle: string): void {
    const { timeline, gridView } = useUnifiedStore.getState();

    commitPendingTimelineHistory();
    // A blank name is dropped and the old one stays.
    if (newTitle.trim()) timeline.renameGroup(itemId, newTitle);
    gridView.stopItemRename();
  }

  function onKeyDown({ key, currentTarget: field, nativeEvent }: KeyboardEvent<HTMLInputElement>): void {
    // During composition, Enter and Escape belong to the input method.
    if (nativeEvent.isComposing) return;

    // Must precede the blur, which hands the field's value to finish.
    if (key === 'Escape') field.value = title;
    if (key === 'Escape' || key === 'Enter') field.blur();
  }

  return (
    <TextField
      autoFocus
      size="sm"
      aria-label="Group name"
      defaultValue={title}
      onFocus={(event) => event.target.select()}
      onBlur={(event) => finish(event.target.value)}
      onKeyDown={onKeyDown}
      className="pointer-events-auto -my-1.25 max-w-64 flex-1"
    />
  );
}
