/*
 * Supplies the rows that check saves of programming templates and of the defaults of the end-user
 * app. The template page keeps its data in one of two forms, depending on the hardware model in
 * the address, and the opening function waits for the one that applies. Both kinds of page save
 * with a single call, even where a row changes two objects.
 */
import { useAppDefaults } from '@/site/templates/app-defaults';
import { useTemplateEditor } from '@/site/templates/template-editor';
import { expect, vi } from 'vitest';
import { effectScope } from 'vue';
import { atPlace, form, hasRead, row } from './play';

const PATHS = 'communication_paths';

async function openTemplate(hardware_model: 'ZN40' | 'ZQ580') {
  const place = { id: '107001', hardware_model };
  const page = atPlace('app.dealer.default_programming_edit', place, () => useTemplateEditor(form));
  // `isImage` is looked up at each try and decides whether `image.value` or `list` has to be
  // there.
  await vi.waitFor(() => expect(page.isImage ? page.image.value : page.list).toBeDefined());
  return page;
}

async function openDefaults() {
  // Runs without an app, so no address or router is provided to this page. `run` returns the
  // result of the set-up as long as the scope is active, which holds for a new one.
  const page = effectScope().run(() => useAppDefaults(form))!;
  await hasRead(page.reading);
  return page;
}

export const rows = [
  row({
    what: 'template of a small panel',
    open: () => openTemplate('ZN40'),
    theirs: ({ list }) => (list!.template.system_options.ent_dly_1 = '060'),
    mine: ({ list }) => Object.assign(list!.template, { customer_id: 2001, customer_name: 'Pine Lake Resort' }),
    save: (page) => page.save(),
    seen: ({ list }) => [list!.template.customer_name, list!.template.system_options.ent_dly_1],
    expected: ['Pine Lake Resort', '060'],
  }),
  row({
    what: 'template of a large panel',
    open: () => openTemplate('ZQ580'),
    theirs({ image, list }) {
      // The colleague changes both the image and the template's customer, so one save has to store
      // the two together.
      image.value!.include(PATHS, 'comm_type', true, '03');
      list!.template.customer_id = 2001;
    },
    mine: ({ image }) => image.value!.include('remote_options', 'app_key', true),
    save: (page) => page.save(),
    seen: ({ image, list }) => [
      image.value!.has(PATHS, 'comm_type', '03'),
      image.value!.has('remote_options', 'app_key'),
      list!.template.customer_id,
    ],
    expected: [true, true, 2001],
  }),
  row({
    what: 'defaults of the end-user app',
    open: openDefaults,
    theirs({ reading }) {
      reading.value!.services_defaults.light_control_enabled = true;
      reading.value!.app_user_defaults.email_clips = true;
    },
    mine({ reading }) {
      // Each side switches on one flag in each of the two objects, and all four must be true in
      // the end.
      reading.value!.services_defaults.thermostat_control_enabled = true;
      reading.value!.app_user_defaults.reports_enabled = true;
    },
    save: (page) => page.save(),
    seen({ reading }) {
      const { services_defaults: services, app_user_defaults: user } = reading.value!;
      return [
        services.light_control_enabled,
        services.thermostat_control_enabled,
        user.email_clips,
        user.reports_enabled,
      ];
    },
    expected: [true, true, true, true],
  }),
];
