import { type CloudSettings, readCloudSettings } from '@shared/config/cloudSettings';
import { createLogger } from '../../utils/logger';

const log = createLogger('CloudSettings');

/** As the environment stands now. It is complete once the data folder has been settled, which loads `.env`. */
export function getCloudSettings(): CloudSettings {
  return readCloudSettings(process.env).settings;
}

export function reportMalformedCloudSettings(): void {
  const { problems } = readCloudSettings(process.env);
  if (problems.length > 0) log.error('Ignored settings; their services stay off:', problems.join('; '));
}
