import type { ImageSourcePropType } from 'react-native';
import type { MatchingPolicy, PricingPolicy, VehicleCapabilities, VehicleCategory, VehicleType } from './vehicleKeys';

/** One vehicle as the apps show it. */
export interface VehicleCatalogItem {
  key: VehicleType;
  label: string;
  seats: number;
  /** A picture from the server. */
  iconUrl: string | null;
  /** The app's own picture. */
  fallbackIcon: ImageSourcePropType;
  sortOrder: number;
  category: VehicleCategory;
  capabilities: VehicleCapabilities;
  pricingPolicy: PricingPolicy;
  matchingPolicy: MatchingPolicy;
}

/** A type of vehicle as the server defines it. */
export interface VehicleDefinition {
  key: VehicleType;
  label: string;
  seats: number;
  iconUrl?: string | null;
  sortOrder: number;
  isActive: boolean;
  category: VehicleCategory;
  capabilities?: VehicleCapabilities | null;
  pricingPolicy?: PricingPolicy | null;
  matchingPolicy?: MatchingPolicy | null;
}

/** A vehicle as a service offers it to riders. */
export interface ServiceOffering {
  vehicle: VehicleDefinition;
  /** If present, replaces the vehicle's own. */
  sortOrder?: number | null;
  pricingPolicy?: PricingPolicy | null;
  matchingPolicy?: MatchingPolicy | null;
}
