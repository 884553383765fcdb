/*
 * Tests the programming templates of a dealer in their two kinds, lists of fields and images of a
 * panel, and then the single record of defaults for app users. Every test gets its own cloud with
 * ada signed in as admin, so none builds on what another has saved. newList and image make bodies
 * of the two kinds, in which a test sets the fields that it is about.
 */
import { beforeEach, expect, test } from 'vitest';
import type { FieldTemplate, PanelImageTemplate } from '@/common/api/templates';
import { testCloud } from '../../core/testing';

let cloud: ReturnType<typeof testCloud>;
let ada: Awaited<ReturnType<typeof cloud.as>>;
beforeEach(async () => {
  cloud = testCloud();
  ada = await cloud.as('admin@example.com');
});

const DEALER = 'dealerApiUrl/api/v1/dealers/741';
const LISTS = `${DEALER}/zn_defaults`;
const IMAGES = `${DEALER}/programmingTemplates`;

/**
 * Given fields replace whole parts of the blank template. Passing system_options with one value
 * therefore sends a group of just that value, not the blank group with one change.
 */
async function newList(fields: Partial<FieldTemplate>): Promise<FieldTemplate> {
  return { ...(await ada('GET', `${LISTS}/new`)).data, ...fields };
}
/**
 * template_data travels as JSON text inside the body. The given fields land in its SystemOptions,
 * while enabled names ent_dly_1 whatever they are.
 */
const image = (name: string, fields: object) => ({
  name,
  hardware_model: 'ZQ580',
  customer_id: 0,
  receiver_communication: 'NET',
  template_data: JSON.stringify({
    SystemOptions: { system_options: fields },
    BellOptions: { bell_options: null },
    Communications: [{}],
    enabled: { Panel: { system_options: { ent_dly_1: true }, bell_options: {}, communication_paths: { '01': {} } } },
  }),
});

test('a new template has the usual values, but none of those that differ between dealers', async () => {
  const { communication, remote_options, system_options } = await newList({});
  // The three groups are spread into one flat object, so a single match covers them. A null marks
  // a field for which the blank template has no usual value.
  expect({ ...communication, ...remote_options, ...system_options }).toMatchObject({
    net_trbl: 'Y',
    chkin_min: '200',
    ent_dly_1: '030',
    rec_ip: null,
    r2_bck_prt: null,
    rec1_pri: null,
    crypt_key: null,
  });
});

test('a template is kept as it was saved, changed, programmed into a panel, and deleted', async () => {
  // Keeps the field names of a group but sets each value to null, so that the few values added
  // later stand out.
  const nothing = (record: object) => Object.fromEntries(Object.keys(record).map((field) => [field, null]));
  const blank = await newList({ name: 'Storage', customer_id: 2007, customer_name: 'somebody' });
  const created = await ada('POST', LISTS, {
    ...blank,
    communication: nothing(blank.communication),
    system_reports: nothing(blank.system_reports),
    system_options: { ...nothing(blank.system_options), time_chg: 'N', ent_dly_1: '030' },
  });
  // The customer's name was sent as 'somebody' but comes back as that of customer 2007, so the
  // cloud looks it up itself.
  expect(created).toMatchObject({ status: 201, data: { customer_name: 'City Storage', dealer_id: 741 } });
  const { data: saved } = created;
  // Changes one value of the saved template. The address of the PUT has no id, so the Id in the
  // body has to tell which template is meant.
  const delay = { ...saved, system_options: { ...saved.system_options, ent_dly_1: '045' } };
  expect((await ada('PUT', LISTS, delay)).data).toEqual(delay);
  expect((await ada('GET', `${LISTS}/${saved.Id}`)).data).toEqual(delay);

  await ada('POST', `${DEALER}/AutoActivate`, { PanelId: 6011, TemplateName: 'Storage' });
  // Between the activation and the look into the panel's memory the clock moves on by a minute, to
  // give the programming time to arrive.
  await cloud.turn('clock', { now: String(Date.now() + 60_000) });
  const memory = (await cloud.call('GET', 'console/memory?panel=6011')).data;
  const options = memory.find(({ concept }: { concept: string }) => concept === 'system_options').fields;
  // The delay is 045 and not the 030 of the first version, so the panel received the template as
  // it was last changed.
  expect(options).toMatchObject({ time_chg: 'N', ent_dly_1: '045' });

  // Without an id nothing is deleted: the call is refused, and the template is still there for the
  // next line.
  expect((await ada('DELETE', LISTS)).status).toBe(422);
  expect((await ada('DELETE', `${LISTS}/${saved.Id}`)).status).toBe(200);
  expect((await ada('GET', `${LISTS}/${saved.Id}`)).status).toBe(404);
});

test('two templates of a dealer can not have the same name, whatever their kind', async () => {
  // Neither the leading blank nor the capitals make this a new name.
  expect((await ada('POST', LISTS, await newList({ name: ' COMMERCIAL' }))).data.errors).toHaveProperty('name');
  expect((await ada('POST', IMAGES, image('home standard', { ent_dly_1: '040' }))).status).toBe(422);
  const { data } = await ada('POST', IMAGES, image('Shops', { ent_dly_1: '040' }));
  // Differs from the template's own present name in capitals only, so the search for duplicates
  // has to leave out the template that is being saved. The answer to this PUT is an array.
  const renamed: { data: PanelImageTemplate[] } = await ada('PUT', IMAGES, { ...data, name: 'SHOPS' });
  expect(renamed.data).toEqual([{ ...data, name: 'SHOPS' }]);
});

// The bodies are functions because newList needs ada, who is signed in by beforeEach, long after
// this table has been built.
test.each<[string, string, () => Promise<object> | object]>([
  ['a value that no panel takes', LISTS, async () => newList({ name: 'A', system_options: { ent_dly_1: '999' } })],
  ['an empty key', LISTS, async () => newList({ name: 'A', remote_options: { crypt_key: '' } })],
  ["another dealer's customer", LISTS, async () => newList({ name: 'A', customer_id: 2501 })],
  ['the model of the other kind', LISTS, async () => newList({ name: 'A', hardware_model: 'ZQ580' })],
  ['a value that no panel takes, in an image', IMAGES, () => image('A', { ent_dly_1: '999' })],
  ['no image', IMAGES, () => ({ ...image('A', {}), template_data: '{}' })],
])('a template with %s is refused', async (_, address, template) => {
  expect((await ada('POST', address, await template())).status).toBe(422);
});

test('who may not view templates can not write them, and nobody can write those of another dealer', async () => {
  const [tess, hal] = [await cloud.as('tech@example.com'), await cloud.as('admin@example.net')];
  const [template] = (await tess('GET', LISTS)).data;
  // The technician has just read this template, so the 403 concerns writing alone.
  expect((await tess('PUT', LISTS, template)).status).toBe(403);
  // The address now names dealer 381, but the template in the body is one of 741. It has to be
  // looked for among those of the dealer in the address, hence 404 and not 403.
  expect((await hal('PUT', LISTS.replace('741', '381'), template)).status).toBe(404);
  expect((await hal('DELETE', `${LISTS}/${template.Id}`)).status).toBe(404);
  // This login belongs to neither of the two above and may write the same template, so the
  // refusals depend on the caller and not on the body.
  expect((await (await cloud.as('parent@example.net'))('PUT', LISTS, template)).status).toBe(200);
});

test('the single record for app users is created once, then changed and cleared', async () => {
  const address = `${DEALER}/app_user_defaults`;
  expect((await ada('GET', address)).status).toBe(404);
  // A PUT does not create the record. It has to be posted first, and a second POST is refused with
  // 422.
  expect((await ada('PUT', address, { reports_enabled: true })).status).toBe(404);
  const blank = (await ada('GET', `${address}/new`)).data;
  const { data } = await ada('POST', address, { ...blank, reports_enabled: true });
  expect((await ada('POST', address, blank)).status).toBe(422);
  expect((await ada('PUT', address, { ...data, email_clips: true })).data).toEqual({ ...data, email_clips: true });
  // Tried while the record still exists, which the successful deletion on the next line confirms.
  expect((await (await cloud.as('tech@example.com'))('DELETE', address)).status).toBe(403);
  expect((await ada('DELETE', address)).status).toBe(200);
  expect((await ada('GET', address)).status).toBe(404);
});
