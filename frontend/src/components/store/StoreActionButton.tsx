/*
 * Offers the one action that fits a store design right now: add it, sign in first, or nothing
 * because it is already in the library. The state comes from useStoreAction by preset id, so
 * separate buttons for one design agree.
 */
import type { StorePreset } from '@cloud/store';
import { Check, LogIn, Plus } from 'lucide-react';
import { Button, type ButtonProps, cn, Icon } from '@/components/ui';
import { useStoreAction } from '@/hooks/store/useStoreAction';
import { useBrowserSignInSession } from '@/services/account/signIn/browserSignInSession';
import { installFromStore, signInForStore } from '@/services/store/installFromStore';

interface StoreActionButtonProps extends Pick<ButtonProps, 'size' | 'className'> {
  preset: StorePreset;
  /**
   * An undefined label, as from a banner without a placement, falls back to the default text.
   */
  addLabel?: string;
}

/** Adds a design to the library, or says why there is nothing to add. */
export function StoreActionButton({ preset, addLabel = 'Add to library', ...look }: StoreActionButtonProps) {
  const action = useStoreAction(preset.id);
  // Counts as signing in from any phase but idle. The button stays clickable meanwhile and only
  // its words change.
  const isSigningIn = useBrowserSignInSession(({ phase }) => phase !== 'idle');

  if (action === 'added') {
    return (
      <span
        className={cn(
          'inline-flex items-center gap-1.5 text-control font-medium text-success',
          look.size === 'sm' ? 'h-[2rem]' : 'h-[2.5rem]',
        )}
      >
        <Icon icon={Check} size={16} />
        In library
      </span>
    );
  }
  if (action === 'sign-in') {
    return (
      <Button {...look} icon={LogIn} onClick={signInForStore}>
        {isSigningIn ? 'Finish in your browser' : 'Sign in to add'}
      </Button>
    );
  }
  return (
    <Button
      {...look}
      icon={Plus}
      loading={action === 'installing'}
      onClick={() => void installFromStore(preset)}
    >
      {action === 'installing' ? 'Adding...' : addLabel}
    </Button>
  );
}
