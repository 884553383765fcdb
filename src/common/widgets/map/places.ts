import { MAP_SETTINGS } from '@/common/config/maps';
import { mdiHome, mdiMapMarker } from '@quasar/extras/mdi-v7';
import L from 'leaflet';
import { type Box, clustersOf, COVERED, keyOf, type Pin, type Place, type Spot, STREET, widthFor } from './clusters';
import { fan } from './fan';

const { LEG_COLOR } = MAP_SETTINGS.SPIDERFIER;
/** On a small map, closer pins can't be touched separately. */
const THUMB = 44;
/** More places than this can't be spread around a spot. */
const MOST_SPREAD = 30;
/** Above the pins around it. */
const SPREAD_ABOVE = 10_000;
/** The distance of a popup to the edges of the map, and to the buttons at the top and the right. */
const EDGE = 8;
const BUTTONS = 44;
/** The part of the visible area that is also drawn around it. */
const MARGIN = 0.2;

const { compare } = new Intl.Collator('en', { numeric: true });

const placeIcon = ({ isHome }: Place, isChosen: boolean) =>
  L.divIcon({
    html: `<svg viewBox="0 0 24 24"><path d="${isHome ? mdiHome : mdiMapMarker}"/></svg>`,
    className: `pin ${isChosen ? 'here' : ''}`,
    iconSize: [48, 48],
    iconAnchor: [24, 44],
  });

const numberIcon = (count: number) =>
  L.divIcon({ html: String(count), className: 'pin many', iconSize: [widthFor(count), widthFor(count)] });

interface PlacesOptions {
  readonly choose: (id?: Place['id']) => void;
  /** The popup over the chosen place. Without it, the map centers on the chosen place. */
  readonly bubble?: HTMLElement;
  /** What the places are, for screen readers. */
  readonly items: string;
  /** A click on a number zooms in. Its places are only spread if zooming in would not separate them. */
  readonly zoomsIn?: boolean;
  /** Opening a popup does not move the map. */
  readonly holdsStill?: boolean;
  /** The number of pixels at the left of the map that are covered by something else. */
  readonly covered: () => number;
}

const at = ({ latitude, longitude }: Spot) => L.latLng(latitude, longitude);

/** A layer for places, which can be thousands. Only the visible pins are drawn. */
export function drawPlaces(map: L.Map, { choose, bubble, items, zoomsIn, holdsStill, covered }: PlacesOptions) {
  const markers = new Map<string, L.Marker>();
  let known: readonly Place[] = [];
  let clusters = clustersOf(known, THUMB);
  let chosen: Place['id'] | undefined;

  /** The pin whose places are spread around it. */
  let spread: { readonly key: string; readonly spot: L.LatLng; readonly feet: readonly Pin[] } | undefined;
  const legs = L.polyline([], { color: LEG_COLOR, weight: 3, interactive: false }).addTo(map);

  const popup =
    bubble &&
    L.popup({ autoPan: !holdsStill, closeOnClick: false, offset: [0, -32], maxWidth: 320 }).setContent(bubble);
  popup?.on('remove', () => choose(undefined));

  function pinsInSight(): Pin[] {
    const sight = map.getBounds().pad(MARGIN);
    const box: Box = [sight.getWest(), sight.getSouth(), sight.getEast(), sight.getNorth()];
    const pins = clusters.pins(box, map.getZoom());
    if (!spread) return pins;
    const { key, feet } = spread;
    return [...pins.filter((pin) => pin.key !== key), ...feet.filter((foot) => sight.contains(at(foot)))];
  }

  function markerOf(pin: Pin): L.Marker {
    const { place, count } = pin;
    const name = place ? place.name : `${count} ${items}`;
    const open = () => (place ? choose(place.id) : openNumber(pin));
    const marker = L.marker(at(pin), {
      icon: place ? placeIcon(place, place.id === chosen) : numberIcon(count),
      title: name,
      alt: name,
      riseOnHover: true,
      zIndexOffset: place && place.latitude !== pin.latitude ? SPREAD_ABOVE : 0,
    })
      .on('click', open)
      .on('keypress', ({ originalEvent }) => originalEvent.key === 'Enter' && open())
      .addTo(map);
    marker.getElement()!.ariaLabel = name; // without this, screen readers would only read the number
    return marker;
  }

  function drop(key: string): void {
    const marker = markers.get(key);
    // Otherwise the focus would return to the top of the page.
    if (marker && marker.getElement() === document.activeElement) map.getContainer().focus({ preventScroll: true });
    marker?.remove();
    markers.delete(key);
    if (key === keyOf(chosen)) popup?.remove();
  }
  function draw(): void {
    const pins = new Map(pinsInSight().map((pin) => [pin.key, pin]));
    for (const key of markers.keys()) if (!pins.has(key)) drop(key);
    for (const [key, pin] of pins) if (!markers.has(key)) markers.set(key, markerOf(pin));
  }

  function fold(): void {
    spread?.feet.forEach(({ key }) => drop(key));
    spread = undefined;
    legs.setLatLngs([]);
  }

  function spreadOut(pin: Pin): void {
    fold();
    const spot = at(pin);
    const middle = map.project(spot);
    const places = pin.places().sort((a, b) => compare(a.name, b.name));
    const feet = fan(places.length).map(([x, y], index): Pin => {
      const { lat, lng } = map.unproject(middle.add([x, y]));
      const place = places[index];
      return { key: keyOf(place.id), place, count: 1, latitude: lat, longitude: lng, places: () => [place] };
    });
    spread = { key: pin.key, spot, feet };
    legs.setLatLngs(feet.map((foot) => [spot, at(foot)]));
    draw();
    if (!map.getBounds().contains(L.latLngBounds(feet.map(at)))) map.panTo(spot);
  }

  function openNumber(pin: Pin): void {
    if (!zoomsIn) {
      if (pin.count > MOST_SPREAD) map.panTo(at(pin));
      else spreadOut(pin);
      return;
    }
    const [zoom, closest] = [map.getZoom(), map.getMaxZoom()];
    const bounds = L.latLngBounds(pin.places().map(at));
    const width = map.project(bounds.getNorthEast(), closest).distanceTo(map.project(bounds.getSouthWest(), closest));
    if (zoom === closest || width < COVERED) spreadOut(pin);
    else map.setView(bounds.getCenter(), Math.max(zoom + 1, Math.min(map.getBoundsZoom(bounds), STREET)));
  }

  /** Centers the map on a place, so close that it has its own pin. */
  function show(place: Place): void {
    const key = keyOf(place.id);
    const marker = markers.get(key);
    if (marker) {
      map.panTo(marker.getLatLng());
      return;
    }
    const zoom = map.getZoom();
    map.once('moveend', () => {
      const pin = markers.has(key) ? undefined : pinsInSight().find(({ places }) => places().includes(place));
      if (pin) spreadOut(pin);
    });
    map.setView(at(place), clusters.ownPinAt(place, zoom) ?? Math.max(zoom, STREET));
  }

  map.on('click', () => {
    fold();
    popup?.remove();
    draw();
  });
  map.on('zoomend', fold);
  map.on('moveend', draw);

  return {
    /** The places are drawn when the map has moved, or by calling `draw`. */
    setPlaces(places: readonly Place[]) {
      fold();
      for (const key of markers.keys()) drop(key);
      known = places;
      clusters = clustersOf(places, zoomsIn ? widthFor(places.length) : THUMB);
    },
    draw,
    setChosen(id?: Place['id']) {
      const marker = markers.get(keyOf(id));
      if (!marker) popup?.remove(); // closing the popup still needs `chosen`
      markers.get(keyOf(chosen))?.getElement()?.classList.remove('here');
      chosen = id;
      marker?.getElement()?.classList.add('here');
      if (!popup) {
        const place = known.find((one) => one.id === id);
        if (place) show(place);
      } else if (marker) {
        const left = map.getSize().x > covered() * 2 ? covered() : 0;
        popup.options.autoPanPaddingTopLeft = [left + EDGE, BUTTONS + EDGE];
        popup.options.autoPanPaddingBottomRight = [BUTTONS + EDGE, EDGE];
        popup.setLatLng(marker.getLatLng()).openOn(map).update();
        bubble.querySelector('a')?.focus({ preventScroll: true });
      }
    },
  };
}
