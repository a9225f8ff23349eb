export * from './statusBar.web';
