/** For `ORVANE_UPDATER`: an updater that reads the cloud's releases, and only notes what it is to install. */
export const SUPPLIED_UPDATER = new URL('../updates/suppliedUpdater.ts', import.meta.url).href;
