/*
 * Warns that a text is hard to read and offers ready-made fixes. The findings come from the
 * readability store, looked up by node id; nothing is measured here. Choosing a fix sends its
 * patch through onChange and closes the flyout, whereas keeping the text goes to the store through
 * keepAsIs.
 */
import { TriangleAlert } from 'lucide-react';
import { Button, Icon } from '@/components/ui';
import { keepAsIs, useReadabilityStore } from '@/stores/editor/readabilityStore';
import { FlyoutButton } from '../controls/FlyoutButton';
import type { NodeControlProps } from '../controls/nodeControl';

/** Shown only while the text fails the readability check. */
export function HardToReadPopover({ node, onChange }: NodeControlProps) {
  // Selects the entry of this node alone, so results for other nodes cause no render here.
  const info = useReadabilityStore((state) => state.hardToRead.get(node.id));
  if (!info) return null;

  // The first fix gets the primary button, so the order of info.fixes matters. With no fixes the
  // group is left out and "Keep as is" remains. That button does not call close; the whole popover
  // unmounts once the node's entry leaves the store.
  return (
    <FlyoutButton
      icon={TriangleAlert}
      tone="warning"
      ariaLabel="Hard to read"
      label="Hard to read"
      dataTour="preseteditor.text-hard-to-read"
      width={264}
      className="flex flex-col gap-2"
    >
      {(close) => (
        <>
          <div className="flex gap-2">
            <Icon icon={TriangleAlert} size="sm" status="warning" className="mt-px" />
            <div>
              <p>This text blends into the background. It will be hard to read from the back row.</p>
              {info.checkedAgainstVideoStill && (
                <p className="mt-1 text-caption text-tertiary">Checked against a still from the video.</p>
              )}
            </div>
          </div>

          {info.fixes.length > 0 && (
            <div
              role="group"
              aria-label="Fixes"
              data-tour="preseteditor.hard-to-read-fixes"
              className="mt-1 flex flex-col gap-1.5"
            >
              {info.fixes.map(({ id, label, updates }, index) => (
                <Button
                  key={id}
                  size="sm"
                  variant={index === 0 ? 'primary' : 'secondary'}
                  onClick={() => {
                    // Each fix brings its changes as a finished node patch, passed on as it is.
                    onChange(updates);
                    close();
                  }}
                >
                  {label}
                </Button>
              ))}
            </div>
          )}

          <Button size="sm" variant="text" onClick={() => keepAsIs(node.id)}>
            Keep as is
          </Button>
        </>
      )}
    </FlyoutButton>
  );
}
