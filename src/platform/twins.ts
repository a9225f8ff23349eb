// The type check compares these types: each browser twin and each fake must offer what the phone's file offers.
type Twin<Phone, Web extends Phone, Fake extends Phone = Phone> = [Web, Fake];

export type Alert = Twin<typeof import('./alert'), typeof import('./alert.web'), typeof import('./alert.fake')>;
export type Animation = Twin<typeof import('./animation'), typeof import('./animation.web')>;
export type Announce = Twin<
  typeof import('./announce'),
  typeof import('./announce.web'),
  typeof import('./announce.fake')
>;
export type AppInfo = Twin<typeof import('./appInfo'), typeof import('./appInfo.web'), typeof import('./appInfo.fake')>;
export type AppState = Twin<
  typeof import('./appState'),
  typeof import('./appState.web'),
  typeof import('./appState.fake')
>;
export type CallService = Twin<
  typeof import('./callService'),
  typeof import('./callService.web'),
  typeof import('./callService.fake')
>;
export type Camera = Twin<typeof import('./camera'), typeof import('./camera.web'), typeof import('./camera.fake')>;
export type Clipboard = Twin<
  typeof import('./clipboard'),
  typeof import('./clipboard.web'),
  typeof import('./clipboard.fake')
>;
export type Crypto = Twin<typeof import('./crypto'), typeof import('./crypto.web'), typeof import('./crypto.fake')>;
export type Files = Twin<typeof import('./files'), typeof import('./files.web'), typeof import('./files.fake')>;
export type HardwareBack = Twin<
  typeof import('./hardwareBack'),
  typeof import('./hardwareBack.web'),
  typeof import('./hardwareBack.fake')
>;
export type IconFont = Twin<typeof import('./iconFont'), typeof import('./iconFont.web')>;
export type KeepAwake = Twin<
  typeof import('./keepAwake'),
  typeof import('./keepAwake.web'),
  typeof import('./keepAwake.fake')
>;
export type Keyboard = Twin<
  typeof import('./keyboard'),
  typeof import('./keyboard.web'),
  typeof import('./keyboard.fake')
>;
export type Links = Twin<typeof import('./links'), typeof import('./links.web'), typeof import('./links.fake')>;
export type Network = Twin<typeof import('./network'), typeof import('./network.web'), typeof import('./network.fake')>;
export type Pictures = Twin<
  typeof import('./pictures'),
  typeof import('./pictures.web'),
  typeof import('./pictures.fake')
>;
export type PressCover = Twin<typeof import('./pressCover'), typeof import('./pressCover.web')>;
export type PullToRefresh = Twin<typeof import('./PullToRefresh'), typeof import('./PullToRefresh.web')>;
export type ReduceMotion = Twin<
  typeof import('./reduceMotion'),
  typeof import('./reduceMotion.web'),
  typeof import('./reduceMotion.fake')
>;
export type RemoteImage = Twin<typeof import('./RemoteImage'), typeof import('./RemoteImage.web')>;
export type SecureStorage = Twin<
  typeof import('./secureStorage'),
  typeof import('./secureStorage.web'),
  typeof import('./secureStorage.fake')
>;
export type Share = Twin<typeof import('./share'), typeof import('./share.web'), typeof import('./share.fake')>;
export type Sound = Twin<typeof import('./sound'), typeof import('./sound.web'), typeof import('./sound.fake')>;
export type Speech = Twin<typeof import('./speech'), typeof import('./speech.web'), typeof import('./speech.fake')>;
export type Splash = Twin<typeof import('./splash'), typeof import('./splash.web'), typeof import('./splash.fake')>;
export type StatusBar = Twin<
  typeof import('./statusBar'),
  typeof import('./statusBar.web'),
  typeof import('./statusBar.fake')
>;
export type Storage = Twin<typeof import('./storage'), typeof import('./storage.web'), typeof import('./storage.fake')>;
export type AudioRecorder = Twin<
  typeof import('./audioRecorder'),
  typeof import('./audioRecorder.web'),
  typeof import('./audioRecorder.fake')
>;
export type BackgroundTasks = Twin<
  typeof import('./backgroundTasks'),
  typeof import('./backgroundTasks.web'),
  typeof import('./backgroundTasks.fake')
>;
export type FaceCamera = Twin<
  typeof import('./faceCamera'),
  typeof import('./faceCamera.web'),
  typeof import('./faceCamera.fake')
>;
export type Location = Twin<
  typeof import('./location'),
  typeof import('./location.web'),
  typeof import('./location.fake')
>;
export type Map = Twin<typeof import('./map'), typeof import('./map.web'), typeof import('./map.fake')>;
export type Notifications = Twin<
  typeof import('./notifications'),
  typeof import('./notifications.web'),
  typeof import('./notifications.fake')
>;
export type RideActivity = Twin<
  typeof import('./rideActivity'),
  typeof import('./rideActivity.web'),
  typeof import('./rideActivity.fake')
>;
export type VoiceRoom = Twin<
  typeof import('./voiceRoom'),
  typeof import('./voiceRoom.web'),
  typeof import('./voiceRoom.fake')
>;
export type Interactions = Twin<
  typeof import('./interactions'),
  typeof import('./interactions'),
  typeof import('./interactions.fake')
>;
export type Wave = Twin<typeof import('./Wave'), typeof import('./Wave.web')>;
