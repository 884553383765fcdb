import { MAP_SETTINGS } from '@/common/config/maps';
import { memoize } from '@/common/lib/memoize';
import Supercluster, { type PointFeature } from 'supercluster';

export interface Spot {
  readonly latitude: number;
  readonly longitude: number;
}
export interface Place extends Spot {
  readonly id: number | string;
  readonly name: string;
  /** Shown as a house. */
  readonly isHome?: boolean;
}

/** A marker for one place, or with a number for several places that are too close together. */
export interface Pin extends Spot {
  readonly key: string;
  readonly place?: Place;
  readonly count: number;
  readonly places: () => Place[];
}

const { MAX_ZOOM, STYLES } = MAP_SETTINGS.CLUSTER;
/** The closest zoom. */
export const CLOSEST = 19;
/** From this zoom on, only places whose pins would cover each other share one. */
export const STREET = MAX_ZOOM + 1;
/** In pixels. Closer pins cover each other. */
export const COVERED = 16;
const TILE = 256;
/** In degrees. Less than a pixel. */
const SAME_PLACE = 1e-6;

/** West, south, east, north. */
export type Box = [number, number, number, number];

export const keyOf = (id: Place['id'] | undefined) => `place ${id}`;

/** The width of a pin for that many places. */
export const widthFor = (count: number) => STYLES[Math.min(String(count).length, STYLES.length) - 1].width;

const pointOf = memoize((place: Place): PointFeature<Place> => ({
  type: 'Feature',
  geometry: { type: 'Point', coordinates: [place.longitude, place.latitude] },
  properties: place,
}));

/** Computes the pins for any zoom. Places closer than `near` pixels share one. */
export function clustersOf(places: readonly Place[], near: number) {
  const points = places.map(pointOf);
  // One zoom takes only a tenth of the time for all, so each is computed when needed.
  const indexes: Supercluster<Place>[] = [];
  function indexAt(zoom: number): Supercluster<Place> {
    const radius = zoom < STREET ? near : COVERED;
    indexes[zoom] ??= new Supercluster<Place>({ extent: TILE, radius, minZoom: zoom, maxZoom: zoom }).load(points);
    return indexes[zoom];
  }

  function pins(box: Box, zoom: number): Pin[] {
    const index = indexAt(zoom);
    return index.getClusters(box, zoom).map(({ properties, geometry }) => {
      const [longitude, latitude] = geometry.coordinates;
      if (!('cluster_id' in properties))
        return {
          key: keyOf(properties.id),
          place: properties,
          count: 1,
          latitude,
          longitude,
          places: () => [properties],
        };
      const { cluster_id, point_count: count } = properties;
      const within = () => index.getLeaves(cluster_id, Infinity).map((leaf) => leaf.properties);
      return { key: `${zoom} ${cluster_id}`, count, latitude, longitude, places: within };
    });
  }

  return {
    pins,
    /** The lowest zoom, from this one on, at which the place has its own pin. Undefined if there is none. */
    ownPinAt(place: Place, zoom: number): number | undefined {
      const { latitude, longitude } = place;
      const here: Box = [longitude - SAME_PLACE, latitude - SAME_PLACE, longitude + SAME_PLACE, latitude + SAME_PLACE];
      while (zoom <= CLOSEST && !pins(here, zoom).some((pin) => pin.place === place)) zoom++;
      return zoom <= CLOSEST ? zoom : undefined;
    },
  };
}
