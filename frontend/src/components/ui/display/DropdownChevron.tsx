import { ChevronDown } from 'lucide-react';
import { cn } from '../cn';
import { Icon } from './Icon';

/** The mark on a control that opens a list; it turns over while the list is open. */
export function DropdownChevron({ isOpen, className }: { isOpen: boolean; className?: string }) {
  return (
    <Icon
      icon={ChevronDown}
      size={14}
      color="tertiary"
      className={cn('transition-transform', isOpen && 'rotate-180', className)}
    />
  );
}
