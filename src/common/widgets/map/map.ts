import { MAP_SETTINGS, type MapTheme } from '@/common/config/maps';
import { PROPS } from '@/common/config/props';
import L from 'leaflet';
import 'leaflet/dist/leaflet.css';
import { CLOSEST, type Spot } from './clusters';

export type { Place, Spot } from './clusters';

const { DEFAULT_LATITUDE, DEFAULT_LONGITUDE, INITIAL_ZOOM, MAX_BOUNDING_ZOOM, MAP_STYLES } = MAP_SETTINGS;

/** The first view of a map, before it has places, and its closest zoom. */
export type View = Pick<L.MapOptions, 'center' | 'zoom' | 'maxZoom'>;

export type DrawnMap = ReturnType<typeof createMap>;

/** Creates a map in an element, for layers like `drawPlaces`. The caller must call `remove` in the end. */
export function createMap(box: HTMLElement, view?: View) {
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

  // A separate pane, because the theme tints all tiles of the map itself.
  map.createPane('overlay').style.zIndex = '250';
  let overlay: L.TileLayer | undefined;

  // Makes screen readers read every popup, even if the focus is elsewhere.
  map.getPane('popupPane')!.ariaLive = 'polite';

  // When a popup closes, its place gets the focus. Otherwise it would return to the top of the page.
  map.on('popupclose', ({ popup }) => {
    const { activeElement: place, body } = document;
    if (place !== body && !popup.getElement()?.contains(place)) return;
    (box.querySelector<HTMLElement>('.here') ?? box).focus({ preventScroll: true });
  });

  const resized = new ResizeObserver(() => map.invalidateSize());
  resized.observe(box);

  return {
    leaflet: map,
    setTheme(theme: MapTheme) {
      map.getPane('tilePane')!.style.filter = MAP_STYLES[theme];
    },
    /** Shows tiles over the map. The address contains {z}, {x} and {y}. */
    setOverlay(tiles?: string) {
      overlay?.remove();
      overlay = tiles ? L.tileLayer(tiles, { pane: 'overlay', maxZoom: CLOSEST }).addTo(map) : undefined;
    },
    /**
     * Shows all these spots. `covered` is the number of pixels at the left that are covered. It is ignored on a narrow
     * map, where too little room would be left.
     */
    fit(spots: readonly Spot[], covered = 0) {
      if (!spots.length) return;
      const bounds = L.latLngBounds(spots.map(({ latitude, longitude }) => [latitude, longitude]));
      const left = map.getSize().x > covered * 2 ? covered : 0;
      map.fitBounds(bounds, {
        maxZoom: MAX_BOUNDING_ZOOM,
        paddingTopLeft: [40 + left, 40],
        paddingBottomRight: [40, 40],
        animate: false,
      });
    },
    /** Moves a spot into the middle of the visible part. */
    panTo({ latitude, longitude }: Spot, covered = 0, animate = true) {
      map.panTo(map.unproject(map.project([latitude, longitude]).subtract([covered / 2, 0])), { animate });
    },
    remove() {
      resized.disconnect();
      map.remove();
      // Leaflet ends a zoom and reports a new size by timers, which `remove` leaves running. On a removed map they fail.
      map.off();
      Object.assign(map, { _animatingZoom: false });
    },
  };
}
