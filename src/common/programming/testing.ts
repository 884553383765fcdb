import { testCloud } from '../../../cloud/core/testing';
import { transport } from '@/common/api/http';
import { appProperties } from '@/common/config/app-properties';
import { PROPS } from '@/common/config/props';
import { resetServices } from '@/common/lib/service';
import { UserService } from '@/common/session/user-service';
import '@/common/systems/start-panels';
import { openSystem } from '@/common/systems/testing';
import { alerts } from '@/common/ui/alerts';
import { PanelDefinitionService } from './definitions';
import { Panel } from './panel';

/** Opens a system and its panel's programming, like the programming screens. */
export async function openPanel(id: number, customerId: number, concepts?: Panel['concepts']): Promise<Panel> {
  const { panel } = await openSystem(id, customerId);
  const { hardware_model, software_version } = panel!;
  const definition = await PanelDefinitionService.generate(hardware_model, software_version);
  const programmed = new Panel(id, hardware_model!, software_version!, concepts, definition);
  await programmed.fetchAllConcepts();
  return programmed;
}

/** Creates a stand-in cloud without delays and signs in a dealer's administrator. Records every call. */
export async function programmingCloud(email = 'admin@example.com') {
  const cloud = testCloud();
  await cloud.turn('speed', { factor: 0 });
  resetServices();
  alerts.length = 0;
  appProperties.type = 'fieldkit';
  Object.assign(PROPS, { pollWaitTime: 1 });
  const me = await cloud.as(email);
  transport.auth_token = me.user.authentication_token;
  UserService.setUser(me.user);
  const calls: string[] = [];
  transport.send = (request) => {
    // The query is dropped, as `pathname` leaves it out: pages 1 and 2 of a list are both logged
    // as "GET panels/5002/user_codes".
    calls.push(`${request.method} ${new URL(request.url).pathname.replace('/cloud/apiUrl/v2/', '')}`);
    return cloud.fetch(request);
  };

  async function loadPanel(id: number, concepts?: Panel['concepts']): Promise<Panel> {
    const { customer_id } = (await me('GET', `apiUrl/v2/control_systems/${id}`)).data.control_system;
    const panel = await openPanel(id, customer_id, concepts);
    // Drops the calls made by loading, so that a test counts only its own. `writes` and the caller
    // hold this same array, so it is emptied in place.
    calls.length = 0;
    return panel;
  }

  return {
    ...cloud,
    me,
    calls,
    loadPanel,
    /** The writing calls, without those that ask for the status of a job. */
    writes: () => calls.filter((call) => !call.startsWith('GET') && !/refresh|jobs/.test(call)),
  };
}
