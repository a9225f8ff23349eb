import { openWork } from '../store/openWork';
import { CodCases } from './CodCases';

export const DriverCodCasesScreen = () => (
  <CodCases open={(deliveryId) => openWork('DriverDelivery', { deliveryId })} />
);
