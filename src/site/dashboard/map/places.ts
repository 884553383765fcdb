/*
 * Turns the dashboard's rows into places for the map, keeping their order and leaving out rows
 * that lack a coordinate.
 */
import type { MapRow } from '@/common/api/report-rows';
import { memoize } from '@/common/lib/memoize';
import type { Place, Spot } from '@/common/widgets/map/map';

type MappedRow = MapRow & Spot;

/**
 * A coordinate of 0 counts as missing, just like null. The type guard lets `placeOf` take both as
 * present.
 */
const isMapped = (row: MapRow): row is MappedRow => Boolean(row.latitude && row.longitude);
const placeOf = memoize(({ control_system_id, control_system_name, latitude, longitude }: MappedRow): Place => ({
  id: control_system_id,
  name: control_system_name,
  latitude,
  longitude,
}));

/** The systems whose position is known, as places for the map. */
export const placesOf = (rows: readonly MapRow[]): Place[] => rows.filter(isMapped).map(placeOf);
