export interface AppPaths {
  /** The program's read-only files; what it ships with lies under `data/`. */
  readonly appRoot: string;
  /** The per-user data folder, where everything the program writes lives. */
  readonly userData: string;
  readonly isPackaged: boolean;
}

let paths: AppPaths | null = null;

/** Called once the data folder is settled, before anything opens a file in it. */
export function setAppPaths(settled: AppPaths): void {
  paths = settled;
}

export function getAppPaths(): AppPaths {
  if (!paths) throw new Error('The data folder has not been settled yet');
  return paths;
}
