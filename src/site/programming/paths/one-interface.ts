/*
 * Keeps the communication paths of a panel on one interface, network or Wi-Fi, after one path got
 * a new type. The new type must already be on the path. If others use the opposite interface, the
 * user's answer either brings them along or gives this path their type. Whoever was switched is
 * remembered under the path, so that its later change to a third type can undo the switch.
 */
import { comm_type } from '@/common/filters/systems';
import { findItem } from '@/common/programming/compare';
import { pristineOf } from '@/common/programming/concepts';
import { followChange } from '@/common/programming/form/put-back';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { Popups } from '@/common/ui/popups';
import { toRaw } from 'vue';

const CONCEPT = 'communication_paths';
const NETWORK = 'N';
const WIFI = 'W';
/**
 * Doubles as the test whether a type matters here: L, for one, gives undefined.
 */
const OTHER: Readonly<Record<string, string>> = { [NETWORK]: WIFI, [WIFI]: NETWORK };

/**
 * Shared by all panels: while a question is open, further calls return at once.
 */
let isAsking = false;

function ask(now: string, other: string): Promise<boolean> {
  const [name, otherName] = [comm_type(now), comm_type(other)];
  const words = [
    `This path's Comm Type is specified as ${name} but there are one or more other paths that are using the ${otherName} interface. Only one of these interfaces can be active. Do you want to switch the other ${otherName} paths to ${name}? Note that selecting 'No' will change the Comm Type of the current path to ${otherName}.`,
    `Changing the communication type to ${name} will override any existing ${otherName} paths.`,
    ...(now === WIFI ? ['Additionally, IPv6 is not supported on WIFI.'] : []),
  ];
  return Popups.confirm('Communication Type Override', words.join(' '), 'Yes', { cancel: 'No' });
}

function setInterface(panel: Panel, path: Item, type: string): void {
  const before = path.comm_type;
  path.comm_type = type;
  const choosing = { panel, concept: CONCEPT, item: path, field: 'comm_type', fields: ['ipv6'] } as const;
  followChange(choosing, before, () => {
    if (type === WIFI && path.ipv6 === 'Y') path.ipv6 = 'N';
  });
  panel.touch(CONCEPT, path.number);
}

/** For a path, the others that were switched because of it. */
const switched = new WeakMap<Item, readonly Item[]>();
function switchBack(panel: Panel, path: Item): void {
  const stored = pristineOf(panel, CONCEPT) as Item[] | undefined;
  for (const one of switched.get(toRaw(path)) ?? []) {
    const other = OTHER[String(one.comm_type)];
    // If the stored path already has the switched type, it stays: W here with N stored goes back
    // to N, W in both is left alone.
    const isSent = findItem(stored, 'number', one.number)?.comm_type === one.comm_type;
    if (other && !isSent) setInterface(panel, one, other);
  }
  switched.delete(toRaw(path));
}

/**
 * A panel can use its network socket or Wi-Fi, but not both. If a path gets the other one, the user decides for all
 * paths. If that path then uses neither of them, the others are switched back.
 */
export async function keepOneInterface(panel: Panel, path: Item): Promise<void> {
  if (isAsking) return;
  const now = String(path.comm_type);
  const other = OTHER[now];
  if (!other) return switchBack(panel, path);
  const others = panel.communication_paths?.filter((one) => one.comm_type === other) ?? [];
  if (!others.length) return;
  isAsking = true;
  try {
    if (!(await ask(now, other))) {
      path.comm_type = other;
      return;
    }
    // This includes the path itself, so that a change to W also turns off its own IPv6.
    for (const one of panel.communication_paths ?? [])
      if (one.comm_type === other || one.comm_type === now) setInterface(panel, one, now);
    switched.set(toRaw(path), others);
  } finally {
    // Without this, a question that fails would block all later calls.
    isAsking = false;
  }
}
