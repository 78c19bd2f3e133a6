/** The main process's settings document. The owner of a key checks what it reads back. */
export interface SettingsStore {
  get(key: string): unknown;
  /** The value is on disk when this returns. */
  set(key: string, value: unknown): void;
}

export async function initializeStore(userDataPath: string): Promise<SettingsStore> {
  const { default: Conf } = await import('conf');

  return new Conf<Record<string, unknown>>({
    cwd: userDataPath,
    configName: 'settings',
    configFileMode: 0o600,
    clearInvalidConfig: true,
  });
}
