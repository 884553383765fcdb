import type { World } from '../../core/world';
import { wallClock } from '../places/wall-clock';
import { settingsOf } from './channels';
import { hangs, lensOf, momentOf, turns } from './hardware';
import type { CameraChannel } from './views';

const [WIDTH, HEIGHT] = [640, 360];
/** Pixels for each degree. A camera sees 64 degrees. */
const SCALE = 10;
/** Degrees between the marks on the wall. */
const MARK = 30;

const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** What the camera passes while it turns: doors, windows and the degrees. */
function wall(direction: number, height: number): string {
  const near = (middle: number) => [-2, -1, 0, 1, 2].map((step) => (Math.round(middle / MARK) + step) * MARK);
  const xOf = (degree: number) => WIDTH / 2 + (degree - direction) * SCALE;
  const yOf = (level: number) => HEIGHT / 2 + (height - level) * SCALE;
  // Pages show many of these pictures at the same time, so hidden parts are left out.
  const levels = near(height).filter((level) => yOf(level) > 0 && yOf(level) < HEIGHT + 16);
  return near(direction)
    .filter((degree) => xOf(degree) > -MARK * SCALE && xOf(degree) < WIDTH)
    .map((degree) => {
      const x = xOf(degree);
      const thing =
        degree % (2 * MARK)
          ? `<rect x="${x + 60}" y="${yOf(4)}" width="150" height="110" fill="#bfe0f5" stroke="#fff9" stroke-width="8"/>`
          : `<rect x="${x + 80}" y="${yOf(0)}" width="110" height="250" fill="#6b4a32" stroke="#0006" stroke-width="6"/>`;
      const labels = levels.map(
        (level) => `<text x="${x}" y="${yOf(level)}">${(degree + 720) % 360}° ${level}°</text>`,
      );
      return `${thing}<g fill="#fffa" font-size="16">${labels.join('')}</g>`;
    })
    .join('');
}

/** The current picture of a camera: a room in which somebody walks up and down, and the camera's clock. */
export function snapshot(world: World, { channel, device }: CameraChannel): string {
  const moment = momentOf(world, device);
  const { pan, tilt, isLit } = lensOf(world, channel);
  const isHanging = hangs(device);
  const direction = isHanging ? -pan : pan;
  const height = turns(device) ? (isHanging ? tilt - 90 : -tilt) : -10;
  const isTurned = isHanging !== channel.ceiling_mount;

  const { time_zone, daylight_saving } = settingsOf(world, device.id);
  const clock = new Date(wallClock(moment, time_zone, daylight_saving)).toISOString().slice(0, 19).replace('T', ' ');
  const walk = Math.abs(((moment / 8) % (2 * WIDTH)) - WIDTH);
  const light = isLit ? 62 : 34;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}" font-family="system-ui, sans-serif">
<g${isTurned ? ` transform="rotate(180 ${WIDTH / 2} ${HEIGHT / 2})"` : ''}>
<rect width="100%" height="100%" fill="hsl(${(channel.id * 47) % 360} 22% ${light}%)"/>
<rect y="${HEIGHT / 2 + (height + 25) * SCALE}" width="100%" height="900" fill="#0005"/>
${wall(direction, height)}
<g fill="#f4d9b0" transform="translate(${walk} 210)"><circle r="14"/><rect x="-16" y="16" width="32" height="70" rx="12"/></g>
</g>
<g fill="#fff" font-size="22" font-weight="600" stroke="#000" stroke-width="4" paint-order="stroke"><text x="14" y="30">${escape(channel.name)}</text><text x="${WIDTH - 14}" y="${HEIGHT - 16}" text-anchor="end">${clock}</text></g>
</svg>`;
}
