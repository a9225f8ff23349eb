export * from './hardwareBack.web';
