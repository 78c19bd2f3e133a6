import { Button, type ButtonProps } from '../controls/Button';
import { AuraBackground } from './AuraBackground';
import { GlowRim } from './GlowRim';

/** The lit accent button, for the one call to action of an otherwise empty place. */
export function LitButton({ className, ...button }: Omit<ButtonProps, 'variant'>) {
  return (
    <GlowRim className={className}>
      <span className="relative flex flex-1 overflow-hidden rounded-md bg-surface-2">
        <AuraBackground />
        <Button {...button} variant="ghost" className="relative flex-1 rounded-md" />
      </span>
    </GlowRim>
  );
}
