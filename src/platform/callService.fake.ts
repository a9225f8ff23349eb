export { startCallService, stopCallService } from './callService.web';
