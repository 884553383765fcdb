/*
 * Supplies the rows that check saves of a system and of what belongs to it: outputs, SIM plan,
 * competitor upgrade, monitoring on demand and notes. Some rows work on the system's model, which
 * reads and saves itself. Others set up an editor, or just the part of one under test, and load
 * its data with a separate call before the record is handed out. Several rows let both people
 * touch the same list or field, and their expected values tell which changes are merged and which
 * are replaced by the later save.
 */
import type { Form } from '@/common/forms/form';
import { useRouter } from '@/common/router/current';
import { controlSystemModel } from '@/common/systems/control-system-model';
import { ControlSystemNotesService } from '@/common/systems/control-system-notes-service';
import { competitorUpgradeWork } from '@/common/systems/editor/competitor';
import { useControlSystemEditor } from '@/common/systems/editor/editor';
import { onDemandMonitoring } from '@/common/systems/editor/on-demand';
import { editorWith } from '@/common/systems/editor/testing';
import { useNoteForm } from '@/common/systems/notes/note-form';
import { openSystem } from '@/common/systems/testing';
import { expect } from 'vitest';
import { atPlace, form, row } from './play';

/** A form in which every field was edited. */
const touched = Object.create(form, { control: { value: () => ({ dirty: true }) } }) as Form;

export const rows = [
  row({
    what: 'system',
    open: () => new controlSystemModel({ control_system_id: 5001, customer_id: 2001 }).get(),
    theirs: ({ panel }) => [(panel!.remote_key = 'THEIRS'), (panel!.sensor_activity_zones[0].tracked = true)],
    // Each side marks a different zone of the same list, and both marks must stay, so the list
    // can't be saved as one value.
    mine: (system) => [(system.name = 'Lodge'), (system.panel!.sensor_activity_zones[1].tracked = true)],
    save: (system) => system.save(),
    seen: ({ name, panel }) => [
      name,
      panel!.remote_key,
      panel!.sensor_activity_zones.slice(0, 2).map(({ tracked }) => tracked),
    ],
    expected: ['Lodge', 'THEIRS', [true, true]],
  }),
  row({
    what: 'system without an app, for which each chooses another one',
    open: () => new controlSystemModel({ control_system_id: 5015, customer_id: 2003 }).get(),
    theirs: ({ services_manager: services }) => (services!.full_app_enabled = true),
    // The two apps exclude each other. The later choice counts, so the colleague's
    // `full_app_enabled` is expected back as false although the user never set it.
    mine: ({ services_manager: services }) => (services!.arming_app_enabled = true),
    save: (system) => system.save(),
    seen: ({ services_manager: services }) => [services!.full_app_enabled, services!.arming_app_enabled],
    expected: [false, true],
  }),
  row({
    what: 'output of a system, added by both',
    open: () => new controlSystemModel({ control_system_id: 5013, customer_id: 2002 }).get(),
    theirs: ({ panel }) => panel!.tracked_outputs.push({ number: '3', name: 'Heater' }, { number: '4', name: 'Fan' }),
    // Both add an output with number 3, which is taken as the same output: the later name 'Boiler'
    // replaces 'Heater'. Number 4 was added by the colleague alone and stays.
    mine: ({ panel }) => panel!.tracked_outputs.push({ number: '3', name: 'Boiler' }),
    save: (system) => system.save(),
    seen: ({ panel }) => panel!.tracked_outputs.map(({ number, name }) => `${number} ${name}`),
    expected: ['1 SIREN', '2 PORCH LIGHT', '3 Boiler', '4 Fan'],
  }),
  row({
    what: 'plan of a SIM',
    async open() {
      useRouter({ current: { value: { params: {} } } });
      await openSystem(5014, 2002);
      // In `touched`, the `value` key belongs to the property descriptor of `Object.create`, so
      // `control()` returns `{ dirty: true }` whatever field is asked for. The other members come
      // from `form`.
      const editor = atPlace('app.control_system_edit', {}, () => useControlSystemEditor(touched));
      await editor.getSimStatus();
      return editor;
    },
    theirs({ cellular, panel, controlSystem }) {
      // The plan is chosen as '315' but checked through `rate_subplan`, which becomes '315-T0'.
      cellular.sim.selected_rate_plan = '315';
      panel.account_number = 777;
      controlSystem.billing_information = 'PO 1';
    },
    mine: ({ controlSystem }) => Object.assign(controlSystem, { name: 'Barn', billing_information: 'PO 12' }),
    save: (editor) => editor.saveAndStay(),
    // The description has to contain the colleague's account number 777 and the user's name
    // 'Barn', so it must be made from the merged system. Both wrote the billing information, and
    // the later 'PO 12' counts.
    seen: ({ cellular: { sim }, controlSystem }) => [
      sim.rate_subplan,
      sim.history?.description,
      controlSystem.billing_information,
    ],
    expected: ['315-T0', expect.stringMatching(/-777> <.*Barn>/), 'PO 12'],
  }),
  row({
    what: 'competitor upgrade',
    async open() {
      // Sets up the editor with the competitor's part alone, for a system whose services include
      // the program.
      const editor = editorWith([competitorUpgradeWork], {
        system: { id: 5019 },
        services: { competitor_upgrade_program: true },
      });
      await editor.getCompetitorUpgradeInfo();
      return editor;
    },
    theirs: ({ competitorUpgradeInfo }) => (competitorUpgradeInfo.CompetitorCellId = '5035550198'),
    mine: ({ competitorUpgradeInfo }) => (competitorUpgradeInfo.CompetitorName = 'napco'),
    save: (editor) => editor.saveCompetitorUpgrade(),
    seen: ({ competitorUpgradeInfo: { CompetitorName, CompetitorCellId } }) => [CompetitorName, CompetitorCellId],
    expected: ['napco', '5035550198'],
  }),
  row({
    what: 'monitoring on demand',
    async open() {
      const editor = editorWith([onDemandMonitoring], {});
      await editor.getPanelOnDemand(5013);
      return editor;
    },
    theirs: ({ panelOnDemand }) => (panelOnDemand!.CustomerEmail = 'new@example.com'),
    // The charge is picked by its place in the list and compared by its `Id`, so the row doesn't
    // depend on what that id is.
    mine: ({ panelOnDemand, dealerCharges }) => (panelOnDemand!.DealerChargesId = dealerCharges[1].Id),
    save: (editor) => editor.savePanelOnDemand(),
    seen: ({ panelOnDemand, dealerCharges }) => [
      panelOnDemand!.CustomerEmail,
      panelOnDemand!.DealerChargesId === dealerCharges[1].Id,
    ],
    expected: ['new@example.com', true],
  }),
  row({
    what: 'note on a system',
    async open() {
      const [note] = await ControlSystemNotesService.getNotes(5001);
      return atPlace('app.control_system', {}, () => useNoteForm({ note }, () => {}));
    },
    theirs: ({ title }) => (title.text = 'Ladder'),
    // The angle brackets must come back exactly as typed.
    mine: ({ body }) => (body.text = 'Behind the <shed>'),
    save: (note) => note.save(),
    seen: ({ title, body }) => [title.text, body.text],
    expected: ['Ladder', 'Behind the <shed>'],
  }),
];
