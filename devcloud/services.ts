/*
 * Starts the services on one shared frame and gathers their controls in a single object. Services
 * that need another one get its controls as an argument, which fixes part of the order: seats goes
 * to listening and sync, storage to store and sync, and remoteConfig to the online Bibles. The
 * rest depend on the frame alone.
 */
import { startActivity } from './activity/startActivity';
import { startAssistant } from './assistant/startAssistant';
import { startListening } from './autopilot/startListening';
import { startCrashReports } from './crashReports/startCrashReports';
import { startFirebase } from './firebase/startFirebase';
import type { ServiceFrame } from './frame/ServiceFrame';
import { startLegal } from './legal/startLegal';
import { startOnlineBibles } from './onlineBibles/startOnlineBibles';
import { startPhone } from './phone/startPhone';
import { startPostBackgrounds } from './posts/startPostBackgrounds';
import { startPosts } from './posts/startPosts';
import { startPostWriter } from './posts/writer/startPostWriter';
import { startReleases } from './releases/startReleases';
import { startRemoteConfig } from './remoteConfig/startRemoteConfig';
import { startSeats } from './seats/startSeats';
import { startSignIn } from './signIn/startSignIn';
import { startSlideDesigner } from './slideDesigner/startSlideDesigner';
import { startSongSplitter } from './songSplitter/startSongSplitter';
import { startStorage } from './storage/startStorage';
import { startStore } from './store/startStore';
import { startSupport } from './support/startSupport';
import { startSync } from './sync/startSync';
import { startTeams } from './teams/startTeams';
import { startTelemetry } from './telemetry/startTelemetry';
import { startWebsite } from './website/startWebsite';

/** Every service, under the name by which tests and the demo's page find its controls. */
export function startServices(frame: ServiceFrame) {
  // These three are held in constants so that the services below and the returned object share the
  // same instances. Starting seats a second time, for example, would give a separate map of
  // holders and register its routes again.
  const seats = startSeats(frame);
  const storage = startStorage(frame);
  const remoteConfig = startRemoteConfig(frame);
  // Called for what they set up on the frame. Their results are not kept, so callers get no
  // controls for these three.
  startPostBackgrounds(frame);
  startSlideDesigner(frame);
  startSongSplitter(frame);

  // The properties are evaluated from top to bottom, so their order is also the order in which
  // these services start.
  return {
    activity: startActivity(frame),
    assistant: startAssistant(frame),
    crashReports: startCrashReports(frame),
    firebase: startFirebase(frame),
    legal: startLegal(frame),
    listening: startListening(frame, seats),
    onlineBibles: startOnlineBibles(frame, remoteConfig),
    releases: startReleases(frame),
    remoteConfig,
    phone: startPhone(frame),
    posts: startPosts(frame),
    postWriter: startPostWriter(frame),
    seats,
    signIn: startSignIn(frame),
    support: startSupport(frame),
    storage,
    store: startStore(frame, storage),
    sync: startSync(frame, seats, storage),
    teams: startTeams(frame),
    telemetry: startTelemetry(frame),
    website: startWebsite(frame),
  };
}
