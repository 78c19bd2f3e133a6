/** The one point at which a changed checklist is handed to sync. Idle while no sync engine runs. */
export function notifyChecklistChanged(): void {}
