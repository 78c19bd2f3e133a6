/*
 * Lists the saved screens with a button to remove each, and offers to forget them all. Both paths
 * ask first: a button stores a `Question`, which carries the dialog's wording together with the
 * action to run, and one shared dialog shows it. Confirming clears the question and runs its
 * action against the displays store; cancelling just clears it.
 */
import { useState } from 'react';
import { Button, ConfirmDialog, SettingsRow, SettingsSection, useLastDefined } from '@/components/ui';
import { useDisplaysStore } from '@/stores/screens/displayOutputStore';
import type { OutputConfig } from '@/stores/screens/outputRecords';
import { outputDisplayName, roleLabel } from '@/stores/screens/screenRoles';
import { createRendererLogger } from '@/utils/logger';

const logger = createRendererLogger('ScreenLabelsAdvanced');

interface Question {
  title: string;
  message: string;
  confirmLabel: string;
  /**
   * This is taken off the object and called on its own, so it must not rely on `this`. It may be
   * synchronous or return a promise.
   */
  act(): void | Promise<void>;
}

const FORGET_ALL: Question = {
  title: 'Forget all screens?',
  message: 'You will need to set up each screen again when you reconnect them.',
  confirmLabel: 'Forget all',
  async act() {
    logger.debug('Forgetting all screen settings');
    // The settings go first and the scan follows, so that the scan starts from a store without
    // them. Awaiting it passes a rejection on to the handler in `confirm`.
    useDisplaysStore.getState().forgetAllScreens();
    await useDisplaysStore.getState().refreshDisplays();
  },
};

function removalOf(output: OutputConfig): Question {
  return {
    title: 'Remove this screen?',
    message: `“${outputDisplayName(output)}” will lose its name and role.`,
    confirmLabel: 'Remove',
    act() {
      logger.debug('Forgetting one screen', { id: output.id });
      useDisplaysStore.getState().removeOutput(output.id);
    },
  };
}

export function SavedScreens() {
  // Subscribes to the whole store, so “Connected” and “Not connected” are worked out again when
  // displays come or go, not just when outputs change.
  const { outputs, getDisplayForOutput } = useDisplaysStore();
  const [question, ask] = useState<Question | null>(null);
  // The last question is kept after `question` becomes null, so the dialog does not change its
  // text while it closes. `FORGET_ALL` merely fills in until a first question is asked; the dialog
  // is closed then, because `isOpen` looks at `question` itself.
  const { act, ...wording } = useLastDefined(question) ?? FORGET_ALL;

  function confirm() {
    ask(null);
    // `Promise.try` turns a synchronous throw into a rejection, so one `catch` serves both kinds
    // of action. The dialog is already closed by then, and a failure goes to the log.
    Promise.try(act).catch((error) => logger.error('Failed to forget screen(s)', error));
  }

  return (
    <>
      {outputs.length > 0 && (
        <SettingsSection title="Saved screens">
          {outputs.map((output) => (
            <SettingsRow
              key={output.id}
              label={outputDisplayName(output)}
              description={`${roleLabel(output.role)} · ${getDisplayForOutput(output.id) ? 'Connected' : 'Not connected'}`}
              control={
                <Button
                  size="sm"
                  variant="secondary"
                  aria-label={`Remove ${outputDisplayName(output)}`}
                  onClick={() => ask(removalOf(output))}
                >
                  Remove
                </Button>
              }
            />
          ))}
        </SettingsSection>
      )}

      <SettingsSection title="Troubleshooting">
        <SettingsRow
          label="Forget all saved screens"
          description="Use this if your screens get mixed up. You will set each one up again."
          control={
            <Button size="sm" variant="danger" onClick={() => ask(FORGET_ALL)}>
              Forget all
            </Button>
          }
        />
      </SettingsSection>

      <ConfirmDialog
        {...wording}
        isDestructive
        layer="high"
        isOpen={question !== null}
        onConfirm={confirm}
        onCancel={() => ask(null)}
      />
    </>
  );
}
