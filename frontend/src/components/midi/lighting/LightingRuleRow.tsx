/*
 * Shows one lighting rule as a row of the shared note list, with its Test button and options menu.
 * The row holds no state: the setup, the rule and the outcome of the last test come in as props,
 * and pressing a button only calls back to the parent. Below the main line it can stack a clash
 * warning, the test outcome and the parent's own children, in that order.
 */
import { describeNote, lightingClashText, momentLabel } from '@shared/midi/labels';
import { findRow } from '@shared/midi/noteMap';
import type { LightingRule, MidiSetup } from '@shared/midi/setup';
import type { ReactNode } from 'react';
import { Button, cn } from '@/components/ui';
import { NoteRow } from '../parts/NoteList';
import { RowOptionsMenu } from '../parts/RowOptionsMenu';

interface LightingRuleRowProps {
  setup: MidiSetup;
  rule: LightingRule;
  /** The outcome of this row's test, if it was the last one tested. */
  wasSent?: boolean;
  onTest(): void;
  onEdit(): void;
  onRemove(): void;
  children?: ReactNode;
}

function testOutcomeText(wasSent: boolean, port?: string): string {
  // Checked before the outcome, so with no port name the text asks for a port whatever wasSent
  // says.
  if (!port) return 'Not sent. Pick a port first.';
  return wasSent ? `Sent to ${port}.` : `Not sent. Check that ${port} is connected.`;
}

export function LightingRuleRow({
  setup,
  rule,
  wasSent,
  onTest,
  onEdit,
  onRemove,
  children,
}: LightingRuleRowProps) {
  const { event, message } = rule;
  const label = momentLabel(event);
  // A rule of an unknown kind is dimmed and loses its Edit entry, but it can still be tested and
  // removed.
  const isUnknown = event.kind === 'unknown';
  // Looks this rule's own message up among the setup's rows. A match only adds a warning under the
  // row; testing and editing stay available.
  const clash = findRow(setup, message);

  return (
    <NoteRow
      name={label}
      muted={isUnknown}
      channel={message.channel}
      note={
        <>
          <span className="sr-only">Sends </span>
          {describeNote(message)}, velocity {message.velocity}
        </>
      }
      actions={
        <>
          <Button
            size="sm"
            variant="text"
            aria-label={`Test ${label}`}
            data-tour="settings.midi-test"
            disabled={!setup.enabled}
            onClick={onTest}
          >
            Test
          </Button>
          <RowOptionsMenu
            row={label}
            items={[
              !isUnknown && { label: 'Edit', onSelect: onEdit },
              { label: 'Remove', danger: true, onSelect: onRemove },
            ]}
          />
        </>
      }
    >
      {clash && <p className="px-4 pb-2 text-caption text-warning">{lightingClashText(rule, clash)}</p>}
      {wasSent !== undefined && (
        <p role="status" className={cn('px-4 pb-2 text-caption', wasSent ? 'text-success' : 'text-warning')}>
          {testOutcomeText(wasSent, setup.devices.outputPortName)}
        </p>
      )}
      {children}
    </NoteRow>
  );
}
