import { createRendererLogger } from '@/utils/logger';

const PROGRAMS = { propresenter: 'ProPresenter', easyworship: 'EasyWorship' };

const logger = createRendererLogger('Welcome');

/** Names the presentation programs on this computer whose songs most churches bring along. Null without any. */
export async function findApps(): Promise<string | null> {
  try {
    const found = await window.smartImportAPI.detectInstalledApps();
    const names = Object.entries(PROGRAMS).filter(([id]) => found.some(({ app }) => app.startsWith(id)));
    return names.map(([, name]) => name).join(' and ') || null;
  } catch (error) {
    logger.once('import-detection', 'warn', 'Import detection failed on the welcome card', error);
    return null;
  }
}
