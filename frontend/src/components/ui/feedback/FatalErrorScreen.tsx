/*
 * Fills the height of the screen with one centred alert panel: a warning icon, title, explanation
 * and one or two stacked buttons. It keeps no state; what a button does is up to the action passed
 * in.
 */
import { TriangleAlert } from 'lucide-react';
import { Button } from '../controls/Button';
import { Icon } from '../display/Icon';
import { Heading } from '../display/Text';

interface Action {
  label: string;
  onClick(): void;
}

/**
 * `primary` is required, so the screen has at least one button, while the second button and the
 * hint take no space when absent.
 */
interface FatalErrorScreenProps {
  title: string;
  body: string;
  primary: Action;
  secondary?: Action;
  hint?: string;
}

export function FatalErrorScreen({ title, body, primary, secondary, hint }: FatalErrorScreenProps) {
  // The title has the look of an h2 but the tag h1.
  return (
    <div role="alert" className="grid h-screen place-items-center bg-surface-0 p-6">
      <div className="panel w-full max-w-110 p-7 shadow-popover">
        <span className="mb-4 grid size-11 place-items-center rounded-full bg-warning/12">
          <Icon icon={TriangleAlert} status="warning" />
        </span>
        <Heading level={2} as="h1">
          {title}
        </Heading>
        <p className="mt-2 text-small text-secondary">{body}</p>

        <div className="mt-6 flex flex-col gap-2">
          <Button fullWidth onClick={primary.onClick}>
            {primary.label}
          </Button>
          {secondary && (
            <Button fullWidth variant="secondary" onClick={secondary.onClick}>
              {secondary.label}
            </Button>
          )}
        </div>
        {hint && <p className="mt-4 text-caption text-tertiary">{hint}</p>}
      </div>
    </div>
  );
}
