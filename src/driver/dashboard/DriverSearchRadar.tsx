import { useAppActive } from '@/core/screen/useAppActive';
import { SearchRadar } from '@/maps/markers/SearchRadar';

/** The driver on their own map. It runs all day: it rests whenever nobody can see it. */
export function DriverSearchRadar({ active }: { active: boolean }) {
  return <SearchRadar active={useAppActive() && active} />;
}
