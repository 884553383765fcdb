import { JobFailure } from '../../jobs/jobs';
import { notFound, refuse } from '../../core/errors';
import { orderWrite } from '../../panels/orders';
import { panelOf } from '../../panels/panels';
import { BUILDS } from '../../world/systems/firmware';
import { isCellular, stateOf } from '../../world/systems/systems';
import { type Kind, recordIn } from '../../jobs/job-kinds';

/** Puts another firmware into a panel. */
const updateFirmware: Kind = ({ var: { caller } }, job, system) => {
  if (!system?.panels[0]) throw notFound();
  caller.must('canUpdatePanel');
  const wanted = recordIn(job, 'SelectedItem');
  const build = BUILDS.find(
    ({ version, modifier }) =>
      version === String(wanted.version) && (modifier ?? '') === (wanted.version_modifier ?? ''),
  );
  if (!build) throw refuse(422, { SelectedItem: ['is no firmware for this panel'] });
  const [panel] = system.panels;
  return {
    seconds: isCellular(panel) ? 60 : 30,
    effect() {
      if (stateOf(system) !== 'online') throw new JobFailure({ message: 'The panel is not connected' });
      panel.software_version = build.version;
      panel.software_version_modifier = build.modifier;
      panel.software_date = build.date;
    },
  };
};

const DOOR = /^\/v2\/panels\/(\d+)\/device_informations\/(\d+)$/;

/**
 * A call that the service makes for the sender, who names it freely. So it is not made: the one thing that is asked for
 * in this way, a door's status, is done as the sender could do it.
 */
const callForSender: Kind = ({ var: { world, caller }, req }, job, system) => {
  const [, panelId, device] = DOOR.exec(job.RemoteUrl ?? '') ?? [];
  const isOwn = job.RemoteServer === new URL('/cloud/apiUrl', req.url).href;
  if (!isOwn || job.RemoteAction !== 'PUT' || !system || Number(panelId) !== system.id)
    throw refuse(422, { RemoteUrl: ['is nothing that can be called'] });
  caller.must('canEditProgramming');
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
