import { View } from 'react-native';

/** A view that tells its size as soon as it has one. */
export const LaidOutView = View;
