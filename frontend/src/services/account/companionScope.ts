/*
 * Gathers church, seat, connection and permissions from two stores and sends them to the main
 * process, at once and again after changes that alter them.
 */
import type { CompanionScope } from '@shared/bridge/identity';
import { useAccountStore } from '@/stores/account/accountStore';
import { useCompanionStore } from '@/stores/account/companionStore';
import { hasTeamPermission } from './permissions';

/**
 * What is not known yet becomes an empty string, so no field is missing.
 */
function currentScope(): CompanionScope {
  const account = useAccountStore.getState();

  return {
    teamId: account.currentTeam?.id ?? '',
    seatId: account.selectedSeat?.id ?? '',
    seatName: account.selectedSeat?.name ?? '',
    connectionId: useCompanionStore.getState().connectionId ?? '',
    canEditLibrary: hasTeamPermission(account, 'library.edit'),
    canUploadMedia: hasTeamPermission(account, 'media.upload'),
  };
}

/** Keeps the main process told for which church and seat this computer works, and what its user may do there. */
export function shareCompanionScope(): void {
  let sent = '';

  function share(): void {
    const scope = currentScope();
    // The stores report changes of any field, also unrelated ones. The keys come in a fixed order,
    // so equal scopes give equal text and are not sent twice.
    const text = JSON.stringify(scope);
    if (text === sent) return;

    sent = text;
    window.companionAPI.setScope(scope);
  }

  useAccountStore.subscribe(share);
  useCompanionStore.subscribe(share);
  share();
}
