/*
 * Asks the user to confirm something, by filling a small Modal with an icon, a message and two
 * buttons. It keeps no state: neither button closes it by itself, so the caller must set isOpen to
 * false in answer to either callback.
 */
import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { cn } from '../cn';
import { Icon, type IconSource } from '../display/Icon';
import { Modal, type ModalProps } from './Modal';

interface ConfirmDialogProps {
  isOpen: boolean;
  title: string;
  message: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  onConfirm(): void;
  /**
   * Also called for Escape, a click on the backdrop and the header's close button, since it is the
   * Modal's onClose as well.
   */
  onCancel(): void;
  /**
   * Gives the confirm button its danger look and the icon the error colours instead of the warning
   * ones.
   */
  isDestructive?: boolean;
  icon?: IconSource;
  layer?: ModalProps['layer'];
}

export function ConfirmDialog({
  isOpen,
  title,
  message,
  confirmLabel = 'Confirm',
  cancelLabel = 'Cancel',
  onConfirm,
  onCancel,
  isDestructive = false,
  icon = TriangleAlert,
  layer,
}: ConfirmDialogProps) {
  return (
    <Modal
      open={isOpen}
      onClose={onCancel}
      size="sm"
      layer={layer}
      title={title}
      primaryAction={{
        label: confirmLabel,
        onClick: onConfirm,
        variant: isDestructive ? 'danger' : 'primary',
      }}
      secondaryAction={{ label: cancelLabel, onClick: onCancel }}
    >
      <div className="flex items-center gap-3 text-small text-secondary">
        <span
          className={cn(
            'grid size-9 shrink-0 place-items-center rounded-full',
            isDestructive ? 'bg-error/12 text-error' : 'bg-warning/12 text-warning',
          )}
        >
          <Icon icon={icon} size={18} />
        </span>
        <div className="min-w-0">{message}</div>
      </div>
    </Modal>
  );
}
