import type { ReactNode } from 'react';
import type { Ride } from '@/rides/record/ride';

interface DriverRouteProps {
  ride: Ride | null;
  children: ReactNode;
}

/** The driver's way and minutes, for the map and the sheet inside it. */
export function DriverRoute({ children }: DriverRouteProps) {
  return children;
}
