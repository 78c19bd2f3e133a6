/*
 * Sets size and classes after the spread, so a caller can't override them.
 */
import type { ComponentProps } from 'react';
import { IconButton } from '@/components/ui';

export function TopBarButton(props: ComponentProps<typeof IconButton>) {
  return <IconButton {...props} size="sm" className="size-8 rounded-md" />;
}
