/*
 * Holds the operator's changes to outputs and the lookups that go with them. Changes replace the
 * outputs array rather than alter it, and lookups read the current state on each call. Giving a
 * screen a role also withdraws earlier answers about it, so that it is not treated as unused or
 * asked about again.
 */
import type { OutputRole } from '@shared/frames/outputRole';
import { DEFAULT_SCALE_MODE, type ScaleMode } from '@shared/frames/scaleMode';
import { createRendererLogger } from '@/utils/logger';
import { emitTelemetry } from '@/utils/telemetry/emitTelemetry';
import type { GetDisplaysState, SetDisplaysState } from './displaysState';
import { activeOutputsOf, matchesDontUse, type OutputConfig, outputsOfRole } from './outputRecords';
import { matchesUnnamedDontUse } from './reconcile/unnamedDontUse';
import { defaultOutputName } from './screenRoles';

const logger = createRendererLogger('DisplayOutputStore');

export function createOutputActions(set: SetDisplaysState, get: GetDisplaysState) {
  const getOutput = (outputId: string) => get().outputs.find(({ id }) => id === outputId);
  const getOutputsOnDisplay = (id: number) => get().outputs.filter(({ displayId }) => displayId === id);
  // An unknown id changes no output, though the array is still a new one.
  const withChange = (outputId: string, change: Partial<OutputConfig>) =>
    get().outputs.map((output) => (output.id === outputId ? { ...output, ...change } : output));

  function assignDisplay(displayId: number, role: OutputRole, name?: string): void {
    const { displays, outputs, pendingNewDisplay } = get();
    const { dontUseScreens, unnamedDontUseScreens, askLaterDisplays } = get();
    const display = displays.find(({ id }) => id === displayId);
    if (!display) {
      logger.warn('assignDisplay: display not found', { displayId });
      return;
    }

    // A screen that already has an output keeps that one, with its id and settings, and only
    // changes its role.
    const [bound] = getOutputsOnDisplay(displayId);
    // The order of the fields decides. The new id and the fingerprint apply only when there is no
    // bound output to override them, while the fields after the spread override the bound ones.
    // With a name of only spaces, `trim` leaves an empty string, so an output called "Epson
    // projector" keeps its name; a new one gets the default for its role.
    const output: OutputConfig = {
      id: crypto.randomUUID(),
      fingerprint: display.fingerprint,
      ...bound,
      role,
      displayId,
      enabled: true,
      lastKnownBounds: display.bounds,
      hardwareId: display.hardwareId ?? bound?.hardwareId ?? null,
      customName: name?.trim() || bound?.customName || defaultOutputName(role),
    };

    // Written in one step, so that subscribers never see the screen both in use and turned down. A
    // prompt about another screen stays open.
    set({
      outputs: bound ? withChange(bound.id, output) : [...outputs, output],
      dontUseScreens: dontUseScreens.filter((entry) => !matchesDontUse(entry, display)),
      unnamedDontUseScreens: unnamedDontUseScreens.filter(
        (entry) => !matchesUnnamedDontUse(entry, display, { displays, outputs }),
      ),
      askLaterDisplays: askLaterDisplays.filter(({ id }) => id !== displayId),
      pendingNewDisplay: pendingNewDisplay?.id === displayId ? null : pendingNewDisplay,
    });
    logger.info(`${bound ? 'Updated' : 'Created'} output "${output.customName}"`, { role, displayId });
  }

  function toggleOutput(outputId: string, enabled: boolean): void {
    const output = getOutput(outputId);
    if (!output) return;

    // The output keeps its display, so turning it on again needs no new matching. While off, it
    // does not count as active.
    set({ outputs: withChange(outputId, { enabled }) });
    emitTelemetry({ kind: 'output.toggled', v: 1, props: { outputType: output.role, enabled } });
  }

  function removeOutput(outputId: string): void {
    // Only the output goes. The screens are not matched again, so the others stay where they are.
    set({ outputs: get().outputs.filter(({ id }) => id !== outputId) });
  }

  function renameOutput(outputId: string, name: string): void {
    const output = getOutput(outputId);
    const customName = name.trim();

    // A blank name is refused and an unchanged one is not written, which spares subscribers and
    // storage a needless update.
    if (!output) {
      logger.warn('renameOutput: no output for id', { outputId });
    } else if (!customName) {
      logger.warn('renameOutput: ignoring blank name');
    } else if (customName !== output.customName) {
      set({ outputs: withChange(outputId, { customName }) });
      logger.info(`Renamed output "${output.customName}" to "${customName}"`, { outputId });
    }
  }

  function setOutputScaleMode(outputId: string, mode: ScaleMode): void {
    const output = getOutput(outputId);

    if (!output) {
      logger.warn('setOutputScaleMode: no output for id', { outputId });
    } else if (mode !== (output.scaleMode ?? DEFAULT_SCALE_MODE)) {
      // The default is stored as an absent value. An output without a mode therefore counts as
      // already having the default, and choosing it writes nothing.
      set({ outputs: withChange(outputId, { scaleMode: mode === DEFAULT_SCALE_MODE ? undefined : mode }) });
    }
    logger.debug('Output scale mode set', { outputId, mode });
  }

  return {
    assignDisplay,
    toggleOutput,
    removeOutput,
    renameOutput,
    setOutputScaleMode,

    getOutput,
    getOutputsOnDisplay,
    // Connected outputs come first. The array is new on each call, so comparing two results by
    // reference shows a difference even when nothing changed.
    getOutputsByRole: (role: OutputRole) => outputsOfRole(get().outputs, role),
    getActiveOutputs: () => activeOutputsOf(get()),
    // Undefined for an unknown output and for one whose display is absent, as a null `displayId`
    // matches no display.
    getDisplayForOutput: (outputId: string) =>
      get().displays.find(({ id }) => id === getOutput(outputId)?.displayId),
  };
}
