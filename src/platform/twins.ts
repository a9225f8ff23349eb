// Each browser twin offers at least what its phone file offers; the type check compares them here.
type Twin<Phone, Web extends Phone> = Web;

export type Alert = Twin<typeof import('./alert'), typeof import('./alert.web')>;
export type Animation = Twin<typeof import('./animation'), typeof import('./animation.web')>;
export type AppInfo = Twin<typeof import('./appInfo'), typeof import('./appInfo.web')>;
export type AppState = Twin<typeof import('./appState'), typeof import('./appState.web')>;
export type Camera = Twin<typeof import('./camera'), typeof import('./camera.web')>;
export type Clipboard = Twin<typeof import('./clipboard'), typeof import('./clipboard.web')>;
export type Crypto = Twin<typeof import('./crypto'), typeof import('./crypto.web')>;
export type Files = Twin<typeof import('./files'), typeof import('./files.web')>;
export type HardwareBack = Twin<typeof import('./hardwareBack'), typeof import('./hardwareBack.web')>;
export type KeepAwake = Twin<typeof import('./keepAwake'), typeof import('./keepAwake.web')>;
export type Keyboard = Twin<typeof import('./keyboard'), typeof import('./keyboard.web')>;
export type Links = Twin<typeof import('./links'), typeof import('./links.web')>;
export type Network = Twin<typeof import('./network'), typeof import('./network.web')>;
export type Pictures = Twin<typeof import('./pictures'), typeof import('./pictures.web')>;
export type PullToRefresh = Twin<typeof import('./PullToRefresh'), typeof import('./PullToRefresh.web')>;
export type ReduceMotion = Twin<typeof import('./reduceMotion'), typeof import('./reduceMotion.web')>;
export type RemoteImage = Twin<typeof import('./RemoteImage'), typeof import('./RemoteImage.web')>;
export type SecureStorage = Twin<typeof import('./secureStorage'), typeof import('./secureStorage.web')>;
export type Share = Twin<typeof import('./share'), typeof import('./share.web')>;
export type Sound = Twin<typeof import('./sound'), typeof import('./sound.web')>;
export type Speech = Twin<typeof import('./speech'), typeof import('./speech.web')>;
export type Splash = Twin<typeof import('./splash'), typeof import('./splash.web')>;
export type StatusBar = Twin<typeof import('./statusBar'), typeof import('./statusBar.web')>;
export type Storage = Twin<typeof import('./storage'), typeof import('./storage.web')>;
export type AudioRecorder = Twin<typeof import('./audioRecorder'), typeof import('./audioRecorder.web')>;
