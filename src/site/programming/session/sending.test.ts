import { PanelProgrammingService } from '@/common/programming/panel-programming-service';
import { programmingCloud } from '@/common/programming/testing';
import { ControlSystemsService } from '@/common/systems/control-systems-service';
import { alerts } from '@/common/ui/alerts';
import { expect, test } from 'vitest';
import { sendConcept } from './sending';

const MAIN_LODGE = 5001;

test('a remote key that the panel has accepted is used for all later connections', async () => {
  const { loadPanel, me } = await programmingCloud();
  const panel = await loadPanel(MAIN_LODGE, ['remote_options']);
  panel.remote_options!.crypt_key = 'LODGE7';
  await sendConcept(panel, 'remote_options');
  expect(ControlSystemsService.currentControlSystem.panel!.remote_key).toBe('LODGE7');
  const { data } = await me('GET', `apiUrl/v2/control_systems/${MAIN_LODGE}`);
  expect(data.control_system.panels[0].remote_key).toBe('LODGE7');
  expect(alerts.map(({ type }) => type)).toEqual(['success']);
});

test('if a send fails after the user has left, the message names the system and leads back', async () => {
  const { loadPanel, turn } = await programmingCloud();
  const panel = await loadPanel(MAIN_LODGE, ['remote_options']);
  panel.remote_options!.crypt_key = 'LODGE8';
  PanelProgrammingService.staysOpen = () => true;
  await turn('calls', { path: '5001/remote_options', method: 'PUT', status: 500 });
  const sending = sendConcept(panel, 'remote_options');
  PanelProgrammingService.staysOpen = undefined;
  await expect(sending).rejects.toBe('STALE_STATE_CALL');
  expect(alerts.at(-1)).toMatchObject({ title: 'Main Lodge', stays: true, action: { label: 'Show' } });
});
