/*
 * Tests the form of a zone in a mounted page: rules that fill, hide and redraw fields, refusals by
 * the cloud, duplicate numbers, and marks that outlast the form. A small definition provides the
 * rules, and the panel and page are shared variables that are replaced for each test. A test has
 * to open an item first, as the teardown unmounts the page. It can also unmount the page itself
 * and draw the same panel again.
 */
import { HttpFailure } from '@/common/api/http';
import { UserService } from '@/common/session/user-service';
import { mount } from '@vue/test-utils';
import { Quasar } from 'quasar';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { defineComponent, nextTick } from 'vue';
import { toDefinition } from '../definitions';
import { Panel } from '../panel';
import type { Item } from '../types';
import PanelEntity from './panel-entity.vue';
import ProgrammingField from './programming-field.vue';

const TYPES = { Night: 'NT', Exit: 'EX', Fire: 'FI' };
/**
 * The rules form a chain: the type decides the area, and the area decides whether the delay is
 * shown. Fire sets the area to --, which hides the delay; Exit sets 05, which brings it back;
 * Night has no default.
 */
const fields = {
  number: { DISPLAY: { PLACEHOLDER: '1-30', ZEROPAD: 3 } },
  name: { DISPLAY: { NAME: 'Name', MAXLENGTH: 8, VALIDATION_MSG: 'Up to 8 characters' } },
  tipe: { DISPLAY: { NAME: 'Type' }, VALUES: TYPES },
  area: {
    DISPLAY: { NAME: 'Area', ZEROPAD: 2 },
    RULES: [
      {
        TYPE: 'OVERRIDE_FIELD',
        OPERATOR: '==',
        REFERENCE_FIELD: 'ITEM.tipe',
        REFERENCE_VALUES_MAP: {
          FI: { DISPLAY: { NAME: 'Area' }, VALUES: { Everywhere: '--', Cellar: '01' } },
          'NT|EX': { DISPLAY: { NAME: 'Area', ZEROPAD: 2 } },
        },
      },
      { TYPE: 'DEFAULT', OPERATOR: '==', REFERENCE_FIELD: 'ITEM.tipe', REFERENCE_VALUES_MAP: { FI: '--', EX: '05' } },
    ],
  },
  delay: {
    DISPLAY: { NAME: 'Delay' },
    RULES: [{ TYPE: 'HIDE', OPERATOR: '==', REFERENCE_FIELD: 'ITEM.area', REFERENCE_VALUES_ARRAY: ['--'] }],
  },
};

let panel: Panel;
let page: ReturnType<typeof mount>;
function open(item: Item, ...names: string[]): Item {
  panel = new Panel(
    null,
    'ZN20',
    212,
    undefined,
    toDefinition({ panel_def: { CONCEPTS: { zone_informations: { DISPLAY: { isArray: true }, ...fields } } } }),
  );
  panel.setConcept('zone_informations', [{ number: '009', name: 'GARAGE' }, item]);
  draw(...names);
  // Taken from the panel again, so that a test edits the item that the form watches.
  return panel.zone_informations!.find(({ number }) => number === item.number)!;
}
function draw(...names: string[]): void {
  const Fields = defineComponent({
    components: { PanelEntity, ProgrammingField },
    setup: () => ({ panel, names }),
    template: `<panel-entity :panel concept="zone_informations" :entity="panel.zone_informations[0]" v-slot="{ form }">
      <programming-field v-for="name in names" :key="name" :name duplicate-check />
      <output>{{ form.invalid }}</output>
    </panel-entity>`,
  });
  page = mount(Fields, { global: { plugins: [Quasar as never] } });
}
beforeEach(() => {
  UserService.setUser({ email: 'a@b', accessible_type: 'Dealer', accessible_id: 1, role: 'admin' });
});
afterEach(() => page.unmount());

/**
 * Reads the mark of the whole list, so an error in one item has to reach it.
 */
const isWrong = () => panel.session.CONCEPTS!.zone_informations!.invalidForm;
const label = (name: string) => page.findAll('label').find((one) => one.text().startsWith(name));
const input = (name: string) => label(name)!.find('input');

test('a rule turns a text into a choice and back; the value follows only when the user changed what it depends on', async () => {
  const zone = open({ number: '007', tipe: 'NT', area: '03', delay: '1' }, 'tipe', 'area', 'delay');
  expect([zone.area, label('Area')!.classes('q-select')]).toEqual(['03', false]);
  zone.tipe = 'FI';
  expect(zone.area).toBe('--'); // before anything is drawn
  // The rules have already changed the value synchronously, but the select replaces the text field
  // only when Vue redraws.
  await nextTick();
  expect(label('Area')!.classes('q-select')).toBe(true);
  expect(label('Delay')).toBeUndefined();
  // Exit was not chosen before, so there is nothing to bring back and its default 05 applies, not
  // the 03 that stood beside Night.
  zone.tipe = 'EX';
  await nextTick();
  expect([zone.area, label('Area')!.classes('q-select'), label('Delay') !== undefined]).toEqual(['05', false, true]);
  panel.mergeConcept('zone_informations', [{ number: '007', tipe: 'FI', area: '02', delay: '1' }]);
  expect(zone.area).toBe('05'); // typed, so it stays; and no default on top of what the panel says
});

test('what the cloud refused stands at the field until the user comes back to it', async () => {
  const zone = open({ number: '007', name: 'ATTIC' }, 'name');
  panel.errors = { zone_informations: { '007': { name: ['is taken'] } } };
  await nextTick();
  await nextTick();
  expect([label('Name')!.text(), page.find('output').text()]).toEqual(['Nameis taken', 'true']);
  expect(isWrong()).toBe(true);
  // Coming back to the field is enough to drop the refusal; the value need not change.
  await input('Name').trigger('focusin');
  await nextTick();
  expect([panel.errors.zone_informations!['007'], page.find('output').text()]).toEqual([{}, 'false']);
  expect(zone.name).toBe('ATTIC');
});

test('what was refused counts no more once the item is as the panel has it', async () => {
  const zone = open({ number: '007', name: 'ATTIC' }, 'name');
  zone.name = 'CELLAR';
  await nextTick();
  // The refusal also names the number, which has no field on this page, so clearing has to cover
  // the whole item and not just the name.
  const refusal = new HttpFailure(422, undefined, { errors: { number: ['belongs to another'], name: ['is taken'] } });
  panel.handleError(refusal, 'zone_informations', { ...zone });
  await nextTick();
  expect([isWrong(), page.find('output').text()]).toEqual([true, 'true']);
  zone.name = 'ATTIC';
  await nextTick();
  await nextTick();
  expect([isWrong(), page.find('output').text()]).toEqual([false, 'false']);
});

test('what was typed into a new item stays when its form is opened again', () => {
  const zone = open({ number: '007', tipe: 'EX', area: '', isNew: true }, 'area');
  expect(zone.area).toBe('05');
  zone.area = '02';
  page.unmount();
  // The item is remembered as having its defaults, so drawing it again does not run them.
  // Otherwise 02 would turn back into 05.
  draw('area');
  expect(zone.area).toBe('02');
  // An edit of the type still applies its default, even over a typed area.
  zone.tipe = 'FI';
  expect(zone.area).toBe('--');
});

test('a new item takes no number that another has', async () => {
  const zone = open({ number: '007', isNew: true }, 'number');
  // The definition gives this field no NAME, so its label is the key in capitals.
  await input('NUMBER').trigger('focusin');
  await input('NUMBER').setValue('9');
  await input('NUMBER').trigger('focusout');
  expect(zone.number).toBe('009');
  await expect.poll(() => label('NUMBER')!.text()).toContain('number is already in use (Zone) GARAGE');
});

test('what is wrong stays known when the form is closed, and goes when the edit is taken back', async () => {
  const zone = open({ number: '007', name: 'ATTIC' }, 'name');
  // These are 13 characters where MAXLENGTH allows 8.
  zone.name = 'MUCH TOO LONG';
  await nextTick();
  // The mark is kept in the session of the panel and not in the form, so it is still there without
  // a page.
  page.unmount();
  expect(isWrong()).toBe(true);
  panel.cancelEdit('zone_informations');
  expect(isWrong()).toBe(false);
});

test('a new item that claims a taken number is wrong, and leaves no mark there when it gets another', async () => {
  const zone = open({ number: '007', isNew: true }, 'number');
  // While both zones claim 009, the error is marked under GARAGE's number. The earlier mark of
  // that number is kept aside and given back when the new zone moves on to 010.
  zone.number = '009';
  await nextTick();
  expect(isWrong()).toBe(true);
  zone.number = '010';
  await nextTick();
  expect(isWrong()).toBe(false);
});
