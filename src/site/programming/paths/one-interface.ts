import { comm_type } from '@/common/filters/systems';
import type { Panel } from '@/common/programming/panel';
import type { Item } from '@/common/programming/types';
import { Popups } from '@/common/ui/popups';

const NETWORK = 'N';
const WIFI = 'W';
const OTHER: Readonly<Record<string, string>> = { [NETWORK]: WIFI, [WIFI]: NETWORK };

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

/**
 * A panel can use its network socket or Wi-Fi, but not both. If a path gets the other one, the user decides for all
 * paths.
 */
export async function keepOneInterface(panel: Panel, path: Item): Promise<void> {
  const now = String(path.comm_type);
  const other = OTHER[now];
  const isMixed = panel.communication_paths?.some((one) => one.comm_type === other);
  if (!other || !isMixed || isAsking) return;
  isAsking = true;
  try {
    if (!(await ask(now, other))) {
      path.comm_type = other;
      return;
    }
    for (const one of panel.communication_paths ?? []) {
      if (one.comm_type !== other && one.comm_type !== now) continue;
      one.comm_type = now;
      if (now === WIFI && one.ipv6 === 'Y') one.ipv6 = 'N';
      panel.touch('communication_paths', one.number);
    }
  } finally {
    isAsking = false;
  }
}
