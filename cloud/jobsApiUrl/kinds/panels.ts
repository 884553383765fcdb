import { JobFailure } from '../../jobs/jobs';
import { notFound, refuse } from '../../core/errors';
import { orderWrite } from '../../panels/orders';
import { panelOf } from '../../panels/panels';
import { isCellular, stateOf, systems } from '../../world/systems/systems';
import { jobGroups } from '../../jobs/job-groups';
import { type Kind, recordIn, UPDATES } from '../../jobs/job-kinds';
import { install } from '../../world/systems/firmware';
import { canUpdate, offeredTo } from '../../world/systems/updates';

/** The battery of this panel fails during an update. */
const WEAK = { panel: 5006, percent: 40 };

/** Installs another firmware in a panel. */
const updateFirmware: Kind = ({ var: { world } }, job, system) => {
  if (!system?.panels[0]) throw notFound();
  const [panel] = system.panels;
  if (!canUpdate(system)) throw refuse(422, 'This panel can not be updated remotely');
  const wanted = recordIn(job, 'SelectedItem');
  const firmware = offeredTo(system).find((one) =>
    (['id', 'model', 'version', 'version_modifier', 'code_date'] as const).every(
      (field) => one[field] === wanted[field],
    ),
  );
  if (!firmware) throw refuse(422, { SelectedItem: ['is no firmware for this panel'] });
  if (world.of(jobGroups).isAtWork(system.id, UPDATES)) throw refuse(422, 'An update of this panel is running');

  const seconds = isCellular(panel) ? 60 : 30;
  if (system.id === WEAK.panel)
    return {
      seconds: (seconds * WEAK.percent) / 100,
      getsTo: WEAK.percent,
      effect() {
        throw new JobFailure({ message: 'Battery too low' });
      },
    };
  return {
    seconds,
    effect() {
      const now = world.of(systems).get(system.id); // it may have been edited since
      if (!now || stateOf(now) !== 'online') throw new JobFailure({ message: 'The panel is not connected' });
      install(now.panels[0], firmware.build);
    },
  };
};

const DOOR = /^\/v2\/panels\/(\d+)\/device_informations\/(\d+)$/;

/**
 * Clients ask the service to make any call for them. That would be unsafe, so no call is made. The only thing that they
 * need, changing the status of a door, is done here with the sender's rights.
 */
const callForSender: Kind = ({ var: { world }, req }, job, system) => {
  const [, panelId, device] = DOOR.exec(job.RemoteUrl ?? '') ?? [];
  const isOwn = job.RemoteServer === new URL('/cloud/apiUrl', req.url).href;
  if (!isOwn || job.RemoteAction !== 'PUT' || !system || Number(panelId) !== system.id)
    throw refuse(422, { RemoteUrl: ['is nothing that can be called'] });
  const panel = panelOf(world, system.id);
  const sent = recordIn(job, 'RemoteJson').device_information as Record<string, unknown> | undefined;
  if (!panel) throw notFound();
  const done = orderWrite(panel, 'device_informations', { ...sent, number: device }, device);
  return {
    seconds: 2,
    effect() {
      done(stateOf(system) === 'offline' ? 'save' : 'write');
    },
  };
};

export const kinds: Record<string, Kind> = { PANEL_UPDATE: updateFirmware, MONITORED_VLAPIV2: callForSender };
