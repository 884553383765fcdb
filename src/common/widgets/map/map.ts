import { MAP_SETTINGS, type MapTheme } from '@/common/config/maps';
import { PROPS } from '@/common/config/props';
import L from 'leaflet';
import 'leaflet/dist/leaflet.css';
import { CLOSEST, type Spot } from './clusters';

export type { Place, Spot } from './clusters';

const { DEFAULT_LATITUDE, DEFAULT_LONGITUDE, INITIAL_ZOOM, MAX_BOUNDING_ZOOM, MAP_STYLES } = MAP_SETTINGS;

/** What a map shows before it has places, and how close it goes. */
export type View = Pick<L.MapOptions, 'center' | 'zoom' | 'maxZoom'>;

export type DrawnMap = ReturnType<typeof createMap>;

/** A map in this element, for layers like that of `drawPlaces`. Whoever makes it ends it with `remove`. */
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

  // Apart from the tiles below, whose theme would tint it too.
  map.createPane('overlay').style.zIndex = '250';
  let overlay: L.TileLayer | undefined;

  // Bubbles are read aloud, whatever opens them: the focus may be elsewhere.
  map.getPane('popupPane')!.ariaLive = 'polite';

  // A bubble that closes leaves the keyboard at the place that it told of, not at the top of the page.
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
    /** Tiles over the map: their address with {z}, {x} and {y}. */
    setOverlay(tiles?: string) {
      overlay?.remove();
      overlay = tiles ? L.tileLayer(tiles, { pane: 'overlay', maxZoom: CLOSEST }).addTo(map) : undefined;
    },
    /** So many pixels at the left lie under something else. On a narrow map too little is free beside it. */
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
    /** Brings a spot into the middle of what is free. */
    panTo({ latitude, longitude }: Spot, covered = 0, animate = true) {
      map.panTo(map.unproject(map.project([latitude, longitude]).subtract([covered / 2, 0])), { animate });
    },
    remove() {
      resized.disconnect();
      map.remove();
    },
  };
}
