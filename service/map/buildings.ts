export const buildings = () => ({ type: 'FeatureCollection', features: [] });
