import type { MapRow } from '@/common/api/report-rows';
import { madeOnce } from '@/common/lib/made-once';
import type { Place, Spot } from '@/common/widgets/map/map';

type MappedRow = MapRow & Spot;

const isMapped = (row: MapRow): row is MappedRow => Boolean(row.latitude && row.longitude);
const placeOf = madeOnce(({ control_system_id, control_system_name, latitude, longitude }: MappedRow): Place => ({
  id: control_system_id,
  name: control_system_name,
  latitude,
  longitude,
}));

/** Where these systems stand, as far as it is known. */
export const placesOf = (rows: readonly MapRow[]): Place[] => rows.filter(isMapped).map(placeOf);
