export { createSilentRoom as createVoiceRoom } from './silentRoom';
export { setLoudspeaker, startCallAudio, stopCallAudio } from './voiceRoom.web';
