import { MAP_SETTINGS } from '@/common/config/maps';
import { madeOnce } from '@/common/lib/made-once';
import Supercluster, { type PointFeature } from 'supercluster';

export interface Spot {
  readonly latitude: number;
  readonly longitude: number;
}
export interface Place extends Spot {
  readonly id: number | string;
  readonly name: string;
  /** Drawn as a house. */
  readonly isHome?: boolean;
}

/** What is drawn: one place, or a number for several that have no room beside one another. */
export interface Pin extends Spot {
  readonly key: string;
  readonly place?: Place;
  readonly count: number;
  readonly places: () => Place[];
}

const { MAX_ZOOM, STYLES } = MAP_SETTINGS.CLUSTER;
/** How close a map goes. */
export const CLOSEST = 19;
/** From here on a place shares its pin only with those that it would cover. */
export const STREET = MAX_ZOOM + 1;
/** In pixels: nearer than this, one pin covers another. */
export const COVERED = 16;
const TILE = 256;
/** In degrees: less than a pixel. */
const HERE = 1e-6;

/** West, south, east, north. */
export type Box = [number, number, number, number];

export const keyOf = (id: Place['id'] | undefined) => `place ${id}`;

/** How wide the pin of so many places is. */
export const widthFor = (count: number) => STYLES[Math.min(String(count).length, STYLES.length) - 1].width;

const pointOf = madeOnce((place: Place): PointFeature<Place> => ({
  type: 'Feature',
  geometry: { type: 'Point', coordinates: [place.longitude, place.latitude] },
  properties: place,
}));

/** The pins of these places at every zoom. Places nearer than so many pixels share one. */
export function clustersOf(places: readonly Place[], near: number) {
  const points = places.map(pointOf);
  // For one zoom it takes a tenth of the time for all.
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
    /** The farthest zoom, not beyond this one, at which the place has a pin of its own. Some never have. */
    ownPinAt(place: Place, zoom: number): number | undefined {
      const { latitude, longitude } = place;
      const here: Box = [longitude - HERE, latitude - HERE, longitude + HERE, latitude + HERE];
      while (zoom <= CLOSEST && !pins(here, zoom).some((pin) => pin.place === place)) zoom++;
      return zoom <= CLOSEST ? zoom : undefined;
    },
  };
}
