import { MAP_SETTINGS, type MapTheme } from '@/common/config/maps';
import { PROPS } from '@/common/config/props';
import { mdiHome, mdiMapMarker } from '@quasar/extras/mdi-v7';
import L from 'leaflet';
import 'leaflet/dist/leaflet.css';
import 'leaflet.markercluster';
import 'leaflet.markercluster/dist/MarkerCluster.css';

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

const { CLUSTER, SPIDERFIER, DEFAULT_LATITUDE, DEFAULT_LONGITUDE, INITIAL_ZOOM, MAX_BOUNDING_ZOOM, MAP_STYLES } =
  MAP_SETTINGS;
const CLOSEST = 19;
/** Markers nearer than this lie under one thumb. */
const THUMB = 44;
/** More than these can't be told apart when they are spread. */
const MOST_SPREAD = 30;

// The library has no options for this.
L.MarkerCluster.include({
  _circleSpiralSwitchover: SPIDERFIER.CIRCLE_SPIRAL_SWITCHOVER,
  _circleFootSeparation: SPIDERFIER.CIRCLE_FOOT_SEPARATION,
  _spiralLengthFactor: SPIDERFIER.SPIRAL_LENGTH_FACTOR,
});

const pin = ({ isHome }: Place, isChosen: boolean) =>
  L.divIcon({
    html: `<svg viewBox="0 0 24 24"><path d="${isHome ? mdiHome : mdiMapMarker}"/></svg>`,
    className: `pin ${isChosen ? 'here' : ''}`,
    iconSize: [48, 48],
    iconAnchor: [24, 44],
  });

function clusterPin(cluster: L.MarkerCluster): L.DivIcon {
  const text = String(cluster.getChildCount());
  const html = `<span role="img" aria-label="${text} places">${text}</span>`;
  const { width, height } = CLUSTER.STYLES[Math.min(text.length, CLUSTER.STYLES.length) - 1];
  return L.divIcon({ html, className: 'pin many', iconSize: [width, height] });
}

/** What a map shows before it has places, and how close it goes. */
export type View = Pick<L.MapOptions, 'center' | 'zoom' | 'maxZoom'>;

/** A map in this element. Whoever makes it ends it with `remove`. */
export function createMap(box: HTMLElement, choose: (id: Place['id']) => void, view?: View) {
  const map = L.map(box, {
    center: [DEFAULT_LATITUDE, DEFAULT_LONGITUDE],
    zoom: INITIAL_ZOOM,
    maxZoom: CLOSEST,
    ...view,
    zoomControl: false,
    attributionControl: false,
  });
  L.tileLayer(PROPS.mapTilesUrl, { maxZoom: CLOSEST }).addTo(map);
  L.control.zoom({ position: 'topright' }).addTo(map);

  const group = L.markerClusterGroup({
    // From there on only what stands on one spot is one pin.
    maxClusterRadius: (zoom) => (zoom > CLUSTER.MAX_ZOOM ? 1 : THUMB),
    showCoverageOnHover: false,
    zoomToBoundsOnClick: false,
    spiderfyOnMaxZoom: false,
    spiderLegPolylineOptions: { color: SPIDERFIER.LEG_COLOR, weight: 3, opacity: 1 },
    iconCreateFunction: clusterPin,
  });
  group.on('clusterclick', (event) => {
    const cluster = event.propagatedFrom as L.MarkerCluster;
    if (cluster.getChildCount() > MOST_SPREAD) map.panTo(cluster.getLatLng());
    else cluster.spiderfy();
  });
  map.addLayer(group);

  let markers = new Map<Place['id'], { place: Place; marker: L.Marker }>();
  let chosen: Place['id'] | undefined;
  const redraw = (id?: Place['id']) => {
    const known = id !== undefined && markers.get(id);
    if (known) known.marker.setIcon(pin(known.place, id === chosen));
  };

  // Apart from the tiles below, whose theme would tint it too.
  map.createPane('overlay').style.zIndex = '250';
  let overlay: L.TileLayer | undefined;

  const resized = new ResizeObserver(() => map.invalidateSize());
  resized.observe(box);

  return {
    setTheme(theme: MapTheme) {
      map.getPane('tilePane')!.style.filter = MAP_STYLES[theme];
    },
    /** Tiles over the map: their address with {z}, {x} and {y}. */
    setOverlay(tiles?: string) {
      overlay?.remove();
      overlay = tiles ? L.tileLayer(tiles, { pane: 'overlay', maxZoom: CLOSEST }).addTo(map) : undefined;
    },
    /** The view stays where it is. */
    setPlaces(places: readonly Place[]) {
      group.clearLayers();
      markers = new Map(
        places.map((place) => {
          const { id, name, latitude, longitude } = place;
          const marker = L.marker([latitude, longitude], { icon: pin(place, id === chosen), title: name, alt: name });
          return [id, { place, marker: marker.on('click', () => choose(id)) }];
        }),
      );
      group.addLayers([...markers.values()].map(({ marker }) => marker));
    },
    fit(spots: readonly Spot[]) {
      if (!spots.length) return;
      const bounds = L.latLngBounds(spots.map(({ latitude, longitude }) => [latitude, longitude]));
      map.fitBounds(bounds, { maxZoom: MAX_BOUNDING_ZOOM, padding: [40, 40], animate: false });
    },
    /** Marks one place and brings it into the middle, out of its cluster. */
    setChosen(id?: Place['id']) {
      const before = chosen;
      chosen = id;
      redraw(before);
      redraw(id);
      const marker = id !== undefined && markers.get(id)?.marker;
      if (marker) group.zoomToShowLayer(marker, () => map.panTo(marker.getLatLng()));
    },
    remove() {
      resized.disconnect();
      map.remove();
    },
  };
}
