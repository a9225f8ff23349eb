import { create } from 'zustand';

/**
 * "follow": the camera follows the driver. "browse": the driver has moved the map, and is still guided. "overview": the
 * driver has left the guidance, or uses another maps app.
 */
export type RideNavigationMode = 'follow' | 'browse' | 'overview';

export interface RideNavigationChoice {
  rideId: string;
  mode: RideNavigationMode;
}

/** How the driver navigates the ride, for as long as the app runs. */
export const useRideNavigationChoice = create<{ choice: RideNavigationChoice | null }>(() => ({ choice: null }));

export function getRideNavigationMode(rideId: string): RideNavigationMode | null {
  const { choice } = useRideNavigationChoice.getState();
  return choice?.rideId === rideId ? choice.mode : null;
}

/** Without a mode, forgets the choice of this ride. */
export function setRideNavigationMode(rideId: string, mode: RideNavigationMode | null): void {
  if (mode) useRideNavigationChoice.setState({ choice: { rideId, mode } });
  else if (getRideNavigationMode(rideId)) useRideNavigationChoice.setState({ choice: null });
}
