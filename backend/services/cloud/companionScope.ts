import { type CompanionScope, NO_COMPANION_SCOPE } from '@shared/bridge/identity';
import { errorMessage } from '@shared/utils/errorName';
import { createLogger } from '../../utils/logger';

type ScopeListener = (scope: CompanionScope) => void;

const log = createLogger('CompanionScope');

const listeners = new Set<ScopeListener>();
let current: CompanionScope = NO_COMPANION_SCOPE;

/** The church and seat that the operator has chosen in the page. */
export function getCompanionScope(): CompanionScope {
  return current;
}

export function hasCompanionScope(): boolean {
  return current.teamId !== '' && current.seatId !== '';
}

export function onCompanionScopeChange(listener: ScopeListener): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function setCompanionScope(scope: CompanionScope): void {
  current = scope;
  // The seat's name is the church's own text, and the ids lead to it.
  log.debug('Companion scope updated', {
    hasTeamId: scope.teamId !== '',
    hasSeatId: scope.seatId !== '',
    seatNamePresent: scope.seatName !== '',
    hasConnectionId: scope.connectionId !== '',
    canEditLibrary: scope.canEditLibrary,
    canUploadMedia: scope.canUploadMedia,
  });

  for (const listener of listeners) {
    try {
      listener(scope);
    } catch (error) {
      log.error('Companion scope listener failed', errorMessage(error));
    }
  }
}
