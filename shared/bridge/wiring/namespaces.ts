/*
 * Lays out the page's whole API as one object whose top-level keys become the published names.
 * Almost every member comes from binding a channel list to the one `messaging` passed in, so calls
 * from different namespaces share its gate and its order. For example,
 * `timelineAPI.loadTimeline()` ends as an invoke on `timeline:load-v3`. The few members that come
 * from the glue, such as the platform and the file path lookup, are handed over as they are and
 * never pass through messaging.
 */
import type { CloudSettings } from '../../config/cloudSettings';
import { accountSetupChannels, browserReturnChannels, legalChannels } from '../account';
import { inputSourceChannels } from '../ai';
import {
  authChannels,
  connectivityChannels,
  crashChannels,
  deviceChannels,
  firstRunChannels,
  lifecycleChannels,
  shellChannels,
  systemChannels,
  updateChannels,
} from '../app';
import { bibleChannels, onlineBibleChannels } from '../bible';
import { controlLinkChannels } from '../controlLink';
import { companionScopeChannels, identityTokenChannels } from '../identity';
import { slideLibraryChannels, songLibraryChannels } from '../library';
import { createListeningApi } from '../listeningApi';
import { createMediaApi, sampleServiceChannels } from '../media';
import { midiChannels } from '../midi';
import { presentChannels, projectorChannels } from '../presentation';
import { legacyPresetChannels, presetChannels, presetGroupChannels, presetPackChannels } from '../preset';
import { remoteConfigChannels } from '../remoteConfig';
import { screenChannels } from '../screens';
import { serviceLedgerChannels } from '../serviceLedger';
import { serviceRecordChannels } from '../serviceRecord';
import { smartFeaturesChannels } from '../smartFeatures';
import { smartImportChannels } from '../smartImport';
import { storeChannels } from '../store';
import { sundayPostsChannels } from '../sundayPosts';
import { supportChannels } from '../support';
import { librarySyncChannels, timelineSyncChannels } from '../sync';
import { installIdentityChannels, telemetryChannels } from '../telemetry';
import { ovenChannels, pictureChannels, presetCaptureChannels } from '../thumbnails';
import { timelineChannels } from '../timeline';
import { trashChannels } from '../trash';
import { menuChannels, themeChannels, windowControlsChannels } from '../window';
import { bindChannels, type Messaging } from './bindChannels';

/** What only the host can tell the page. */
export interface PlatformGlue {
  /**
   * Undefined when the host runs on something other than these three. The key is still present on
   * `appAPI` then, so test its value and not whether it exists.
   */
  platform?: 'darwin' | 'win32' | 'linux';
  /**
   * Handed to the page as a plain value, fixed when the namespaces are built. Nothing here updates
   * it later.
   */
  hasWindowFrame: boolean;
  /**
   * Parsed once from the host's JSON text while the bridge is being installed, and undefined when
   * the host gives none. The page keeps that one result for as long as it is loaded.
   */
  cloudSettings?: CloudSettings;
  /** The absolute path of a dropped or picked file, or null when it has none. */
  getPathForFile(file: File): string | null;
}

/** Everything that the bridge publishes on the page's `window`. */
export function createNamespaces(messaging: Messaging, glue: PlatformGlue) {
  // Where several lists share a namespace, their members land side by side in one object, and a
  // later one silently replaces an earlier one of the same name. So a new channel's member name
  // must be unique across all lists spread into the same place; in `appAPI` it must also differ
  // from the nested keys such as `menu` or `store`, which come after the spreads and would win.
  // Spreading bound members or binding a merged list gives the same result. Arguments are passed
  // on as they come: the schemas in the channel lists are not run on this side.
  return {
    appAPI: {
      ...bindChannels(messaging, lifecycleChannels),
      ...bindChannels(messaging, deviceChannels),
      ...bindChannels(messaging, pictureChannels),
      app: bindChannels(messaging, { ...firstRunChannels, ...accountSetupChannels }),
      bible: bindChannels(messaging, { ...bibleChannels, ...onlineBibleChannels }),
      connectivity: bindChannels(messaging, connectivityChannels),
      controlLink: bindChannels(messaging, controlLinkChannels),
      crash: bindChannels(messaging, crashChannels),
      identity: bindChannels(messaging, installIdentityChannels),
      legal: bindChannels(messaging, legalChannels),
      menu: bindChannels(messaging, menuChannels),
      midi: bindChannels(messaging, midiChannels),
      oven: bindChannels(messaging, ovenChannels),
      platform: glue.platform,
      hasWindowFrame: glue.hasWindowFrame,
      cloudSettings: glue.cloudSettings,
      preset: {
        ...bindChannels(messaging, presetChannels),
        ...bindChannels(messaging, presetCaptureChannels),
        groups: bindChannels(messaging, presetGroupChannels),
      },
      presets: bindChannels(messaging, { ...legacyPresetChannels, ...presetPackChannels }),
      remoteConfig: bindChannels(messaging, remoteConfigChannels),
      sampleService: bindChannels(messaging, sampleServiceChannels),
      screens: bindChannels(messaging, screenChannels),
      shell: bindChannels(messaging, shellChannels),
      support: bindChannels(messaging, supportChannels),
      store: bindChannels(messaging, storeChannels),
      system: bindChannels(messaging, systemChannels),
      telemetry: bindChannels(messaging, telemetryChannels),
      theme: bindChannels(messaging, themeChannels),
      update: bindChannels(messaging, updateChannels),
      windowControls: bindChannels(messaging, windowControlsChannels),
    },
    aiAPI: {
      ...createListeningApi(messaging),
      ...bindChannels(messaging, { ...smartFeaturesChannels, ...sundayPostsChannels }),
    },
    authAPI: bindChannels(messaging, {
      ...authChannels,
      ...browserReturnChannels,
      ...identityTokenChannels,
    }),
    companionAPI: bindChannels(messaging, companionScopeChannels),
    inputSourceAPI: bindChannels(messaging, inputSourceChannels),
    mediaAPI: { ...createMediaApi(messaging), getPathForFile: glue.getPathForFile },
    smartImportAPI: bindChannels(messaging, smartImportChannels),
    songLibraryAPI: bindChannels(messaging, songLibraryChannels),
    slideLibraryAPI: bindChannels(messaging, slideLibraryChannels),
    serviceLedgerAPI: bindChannels(messaging, serviceLedgerChannels),
    serviceRecordAPI: bindChannels(messaging, serviceRecordChannels),
    trashAPI: bindChannels(messaging, trashChannels),
    presentAPI: bindChannels(messaging, presentChannels),
    projectorAPI: bindChannels(messaging, projectorChannels),
    timelineAPI: bindChannels(messaging, timelineChannels),
    librarySyncAPI: bindChannels(messaging, librarySyncChannels),
    timelineSyncAPI: bindChannels(messaging, timelineSyncChannels),
  };
}

/**
 * Inferred from the returned object, so a channel or namespace added above appears in the type
 * without a second edit, and renaming one breaks the code that is typed by it.
 */
export type Namespaces = ReturnType<typeof createNamespaces>;
