/*
 * Gives the oven's modules one shared logger under one name.
 */
import { createLogger } from '@backend/utils/logger';

export const ovenLog = createLogger('PresetThumbnailOven');
