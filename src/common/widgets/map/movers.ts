import L from 'leaflet';
import type { Spot } from './clusters';

/** Something that moves on a map, like a person. Keeps its marker while it moves. */
export interface Mover extends Spot {
  readonly id: number | string;
  readonly name: string;
  /** The path of its icon. */
  readonly sign: string;
  /** The picture of a person. Without it, or until it was loaded, the icon is shown. */
  readonly picture?: string | null;
}

/** Above the places and below the popups. People are above their traces. */
const LEVELS = { traces: '610', people: '620' };
/** Above others on the same spot. */
const ABOVE = 1000;

function iconOf({ sign, picture }: Mover): L.DivIcon {
  const html = document.createElement('span');
  html.innerHTML = `<svg viewBox="0 0 24 24"><path d="${sign}"/></svg>`;
  if (picture === undefined) return L.divIcon({ html, className: 'pin', iconSize: [48, 48], iconAnchor: [24, 44] });
  if (picture) {
    const image = new Image();
    image.onload = () => html.replaceChildren(image);
    image.alt = '';
    image.src = picture;
  }
  return L.divIcon({ html, className: 'person', iconSize: [50, 60], iconAnchor: [25, 60] });
}

const at = ({ latitude, longitude }: Spot) => L.latLng(latitude, longitude);

/** A layer for a few things that move, with one popup for all of them. */
export function drawMovers(map: L.Map, bubble: HTMLElement, choose: (id?: Mover['id']) => void) {
  for (const [pane, level] of Object.entries(LEVELS)) map.createPane(pane).style.zIndex = level;
  const markers = new Map<Mover['id'], L.Marker>();
  let chosen: L.Marker | undefined;
  const popup = L.popup({ autoPan: false, closeOnClick: false, offset: [0, -40], maxWidth: 320 }).setContent(bubble);
  popup.on('remove', () => choose(undefined));
  map.on('click', () => popup.remove());

  function markerOf(mover: Mover): L.Marker {
    const { id, name, picture } = mover;
    const pane: keyof typeof LEVELS = picture === undefined ? 'traces' : 'people';
    return L.marker(at(mover), { icon: iconOf(mover), title: name, alt: name, pane, riseOnHover: true })
      .on('click', () => choose(id))
      .on('keypress', ({ originalEvent }) => originalEvent.key === 'Enter' && choose(id))
      .addTo(map);
  }

  /** Shows these, with the popup over one of them. */
  return function draw(movers: readonly Mover[], open?: Mover['id']): void {
    const ids = new Set(movers.map(({ id }) => id));
    for (const [id, marker] of markers) {
      if (ids.has(id)) continue;
      marker.remove();
      markers.delete(id);
    }
    for (const mover of movers) {
      const marker = markers.get(mover.id);
      if (!marker) markers.set(mover.id, markerOf(mover));
      else if (!marker.getLatLng().equals(at(mover))) marker.setLatLng(at(mover));
    }
    const marker = open === undefined ? undefined : markers.get(open);
    if (marker) popup.setLatLng(marker.getLatLng());
    if (marker === chosen) return;
    if (!marker) popup.remove(); // closing the popup still needs `chosen`
    chosen?.setZIndexOffset(0).getElement()?.classList.remove('here');
    chosen = marker;
    if (!marker) return;
    marker.setZIndexOffset(ABOVE).getElement()!.classList.add('here');
    popup.openOn(map).update();
  };
}
