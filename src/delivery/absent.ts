// Production builds have no parcels: `metro.config.cjs` gives them this file for every import from this folder. It needs
// each name that other folders import, apart from screens that are loaded behind `isDeliveryTestApp()`.

export const deliveryIsOpen = (): boolean => false;
