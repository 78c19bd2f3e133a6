/*
 * Draws a dialog over the page, with a backdrop and a box, in a Layer outside the caller's DOM
 * tree. The caller owns the open flag; closing turns it false, and the modal stays mounted for a
 * short exit animation. Escape and the modal behaviour follow the flag itself, not the mounting.
 * Frame fills the box with header, scrolling body and footer, unless the caller asks for a bare
 * box.
 */
import { X } from 'lucide-react';
import { type ReactNode, useId, useRef } from 'react';
import { isMacPlatform } from '@/utils/platform';
import { cn } from '../cn';
import { Button, type ButtonProps } from '../controls/Button';
import { IconButton } from '../controls/IconButton';
import { Heading } from '../display/Text';
import { Layer } from './Layer';
import { useEscapeLayer } from './useEscapeLayer';
import { useModalBehaviour } from './useModalBehaviour';
import { usePresence } from './usePresence';

/**
 * Keep in step with the exit animations: too short a time cuts them off.
 */
const MODAL_EXIT_MS = 200;

const SIZE = { sm: 'max-w-110', md: 'max-w-160', wide: 'max-w-240', lg: 'max-w-300' };
const LAYER = {
  default: 'z-(--z-modal)',
  high: 'z-(--z-modal-high)',
  notification: 'z-(--z-notification)',
  guide: 'z-(--z-guide)',
  critical: 'z-(--z-critical)',
};

export interface ModalProps {
  open: boolean;
  onClose(): void;
  title?: ReactNode;
  description?: ReactNode;
  size?: keyof typeof SIZE;
  layer?: keyof typeof LAYER;
  showClose?: boolean;
  closeOnBackdrop?: boolean;
  closeOnEsc?: boolean;
  /** A footer of the caller's own, in place of the two actions. */
  actions?: ReactNode;
  /**
   * Clicking does not close the modal; that is up to onClick.
   */
  primaryAction?: { label: string; onClick(): void } & Pick<ButtonProps, 'variant' | 'loading' | 'disabled'>;
  secondaryAction?: { label: string; onClick(): void };
  noPadding?: boolean;
  /** Only the box, a column, with no header or footer. Name it with one of the two aria properties. */
  bare?: boolean;
  'aria-labelledby'?: string;
  'aria-label'?: string;
  role?: 'dialog' | 'alertdialog';
  className?: string;
  children?: ReactNode;
}

/**
 * The props stay whole here because Frame is handed them all; those with defaults for the outer
 * parts are read out below.
 */
export function Modal(props: ModalProps) {
  const {
    open,
    onClose,
    size = 'md',
    layer = 'default',
    closeOnBackdrop = true,
    closeOnEsc = true,
    bare,
    role = 'dialog',
  } = props;
  const boxRef = useRef<HTMLDivElement>(null);
  const titleId = useId();
  const mounted = usePresence(open, MODAL_EXIT_MS);

  // These hooks come before the early return, since React needs the same hooks on each render.
  // They get open rather than mounted, so a modal that is fading out no longer answers to Escape.
  useEscapeLayer(open && closeOnEsc, onClose, 'dialog');
  useModalBehaviour(open, boxRef);
  if (!mounted) return null;

  // The title's id is used as the name only when Frame will draw that title. With a title but bare
  // set, aria-labelledby stays undefined instead of pointing at a missing element.
  const semantics = {
    role,
    'aria-modal': open,
    'aria-label': props['aria-label'],
    'aria-labelledby': props['aria-labelledby'] ?? (props.title && !bare ? titleId : undefined),
  };

  // While fading out the layer is inert, so a second click cannot reach its buttons.
  return (
    <Layer
      inert={!open}
      className={cn(
        'window-no-drag fixed inset-0 flex items-center justify-center p-4',
        // The window's own buttons lie over the page there, and Close would sit beside a tall dialog's Back.
        isMacPlatform && 'pt-10',
        // Beside the assistant's chat, which explains what is in it. A large one needs the whole window.
        size !== 'lg' && 'max-[88rem]:[body:has([data-help-chat])_&]:pr-96',
        LAYER[layer],
      )}
    >
      <div
        aria-hidden
        data-modal-backdrop
        onClick={closeOnBackdrop ? onClose : undefined}
        className={cn(
          'absolute inset-0',
          layer === 'critical' ? 'bg-black/80' : 'bg-backdrop',
          open ? 'animate-fade-in' : 'animate-fade-out',
        )}
      />
      <div
        ref={boxRef}
        {...semantics}
        className={cn(
          'relative flex max-h-full w-full flex-col overflow-hidden rounded-lg border border-default bg-surface-1 shadow-modal',
          SIZE[size],
          open ? 'animate-modal-in' : 'animate-modal-out',
          props.className,
        )}
      >
        {bare ? props.children : <Frame {...props} titleId={titleId} />}
      </div>
    </Layer>
  );
}

/**
 * The header is drawn for a title or a close button; with neither, a description is not shown
 * either, and the body becomes the first child and gets its own top padding. The body alone
 * scrolls, so header and footer stay in view. Null or undefined actions fall back to the two
 * buttons.
 */
function Frame({
  titleId,
  title,
  description,
  showClose = true,
  onClose,
  noPadding,
  actions,
  primaryAction,
  secondaryAction,
  children,
}: ModalProps & { titleId: string }) {
  return (
    <>
      {(title || showClose) && (
        <div className="flex items-start gap-4 px-5 pt-5 pb-2">
          <div className="min-w-0 flex-1">
            {title && (
              <Heading id={titleId} level={3} as="h2">
                {title}
              </Heading>
            )}
            {description && <p className="mt-1 text-small text-secondary">{description}</p>}
          </div>
          {showClose && (
            <IconButton
              icon={X}
              size="sm"
              label="Close modal"
              title=""
              onClick={onClose}
              className="-mt-0.5 -mr-1.5"
            />
          )}
        </div>
      )}

      <div
        className={cn(
          'min-h-0 overflow-y-auto',
          !noPadding && 'px-5 pt-1 pb-5 first:pt-5',
          (title || actions || primaryAction) && 'max-h-[60vh]',
        )}
      >
        {children}
      </div>

      {(actions || primaryAction || secondaryAction) && (
        <div className="flex items-center justify-end gap-2 border-t bg-surface-2/60 px-5 py-3">
          {actions ?? (
            <>
              {secondaryAction && <ActionButton variant="ghost" {...secondaryAction} />}
              {primaryAction && <ActionButton {...primaryAction} />}
            </>
          )}
        </div>
      )}
    </>
  );
}

/**
 * Turns the label into the button's content. The secondary action gets the ghost variant, the
 * primary one whatever its caller chose.
 */
function ActionButton({ label, ...button }: ButtonProps & { label: string }) {
  return <Button {...button}>{label}</Button>;
}
