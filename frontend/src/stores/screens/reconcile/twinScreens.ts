import { notify } from '@/stores/notifications/notify';
import { createRendererLogger } from '@/utils/logger';
import type { GetDisplaysState, SetDisplaysState } from '../displaysState';
import { flashScreenNumber } from '../flashScreenNumber';
import type { DisplayRecord, OutputConfig } from '../outputRecords';
import { outputDisplayName, roleLabel } from '../screenRoles';
import type { OutputBinding } from './bindOutputs';

const logger = createRendererLogger('DisplayReconcile');

const noticeId = (fingerprint: string) => `twin-screens-${fingerprint}`;

/** Alike screens are often named alike, after their make, and then only their roles tell them apart. */
function nameTwins(twins: readonly OutputConfig[]): string {
  const names = new Set(twins.map(outputDisplayName));
  const labels = twins.map((twin) => {
    const name = `"${outputDisplayName(twin)}"`;
    return names.size < twins.length ? `${name} (${roleLabel(twin.role)})` : name;
  });
  return new Intl.ListFormat('en-GB').format(labels) || 'These screens';
}

function movedTo(output: OutputConfig, { id, bounds, hardwareId }: DisplayRecord): OutputConfig {
  return { ...output, displayId: id, lastKnownBounds: bounds, hardwareId };
}

/** For like screens that the program had to guess between: the warning, and the operator's correction. */
export function createTwinScreens(set: SetDisplaysState, get: GetDisplaysState) {
  const warned = new Set<string>();

  const boundOutputsOf = (fingerprint: string) =>
    get().outputs.filter((output) => output.fingerprint === fingerprint && output.displayId !== null);

  function withdrawWarning(fingerprint: string): void {
    warned.delete(fingerprint);
    notify.dismiss(noticeId(fingerprint));
  }

  function warn(fingerprint: string): void {
    function flashNumbers(): void {
      flashScreenNumber();
      // An action closes its notice, and the operator still needs the other one.
      setTimeout(() => warn(fingerprint));
    }

    notify.warning("Can't tell your screens apart", {
      id: noticeId(fingerprint),
      description: `${nameTwins(boundOutputsOf(fingerprint))} might be swapped. Flash the numbers to check.`,
      // Screens that come back in the middle of a show are needed the right way round at once.
      critical: true,
      actions: [
        { label: 'Flash numbers', onClick: flashNumbers },
        { label: 'Swap screens', onClick: () => swapAmbiguousOutputs(fingerprint) },
      ],
    });
  }

  function warnAmbiguousTwins(bindings: readonly OutputBinding[]): void {
    const guessed = new Set(
      bindings.filter(({ ambiguous }) => ambiguous).map(({ output }) => output.fingerprint),
    );

    for (const fingerprint of warned) {
      if (!guessed.has(fingerprint)) withdrawWarning(fingerprint);
    }
    for (const fingerprint of guessed) {
      if (!warned.has(fingerprint)) warn(fingerprint);
      warned.add(fingerprint);
    }
  }

  function swapAmbiguousOutputs(fingerprint: string): void {
    const twins = get().displays.filter((display) => display.fingerprint === fingerprint);
    if (twins.length < 2) {
      logger.warn('swapAmbiguousOutputs: fewer than two twin displays present', { fingerprint });
      return;
    }

    const [first, second] = boundOutputsOf(fingerprint);
    const here = twins.find(({ id }) => id === first?.displayId);
    if (!first || !here) {
      logger.warn('swapAmbiguousOutputs: no bound outputs for fingerprint', { fingerprint });
      return;
    }

    // The operator's own monitor can be a twin too, and is no place for an output.
    const there = twins.find((twin) =>
      second ? twin.id === second.displayId : twin !== here && !twin.isPrimary,
    );
    if (there) {
      const destinations = new Map([
        [first, there],
        [second, here],
      ]);
      set({
        outputs: get().outputs.map((output) => {
          const destination = destinations.get(output);
          return destination ? movedTo(output, destination) : output;
        }),
      });
      logger.info(
        second
          ? `The operator swapped the twin screens "${first.customName}" and "${second.customName}"`
          : `The operator moved "${first.customName}" to the other twin screen`,
      );
    }
    withdrawWarning(fingerprint);
  }

  return { warnAmbiguousTwins, swapAmbiguousOutputs };
}
