/*
 * Writes a row into the audit log for each call that was accepted and may have changed something.
 * The work is split around the call: beforehand, the address is read and the record and its place
 * are looked up, since a deletion would remove them. Afterwards, the bodies of request and answer
 * supply what was unknown, such as the id of a new record. Names and places are then gathered from
 * all these sources, in a fixed order of preference, and a group of jobs gets one row per job.
 */
import { PANEL_CONCEPTS } from '@/common/config/panel-concepts';
import type { Call } from '../service';
import { isRecord } from '../../core/records';
import type { World } from '../../core/world';
import type { ProgrammedConcept } from '../../panels/definitions';
import { jobs } from '../../jobs/jobs';
import { panelOf } from '../../panels/panels';
import { dealers, receivers } from '../../world/dealers/dealers';
import { integrations } from '../../world/dealers/integrations';
import { news } from '../../world/dealers/news';
import { referrals } from '../../world/dealers/referrals';
import { roles } from '../../world/dealers/roles';
import { serviceRequests } from '../../world/field-work/service-requests';
import { archive } from '../../world/panels/backups';
import { cards } from '../../world/panels/cards';
import { numbersIn } from '../../world/panels/panel-tests';
import { fieldTemplates, imageTemplates } from '../../world/panels/templates';
import { customers } from '../../world/people/customers';
import { type Login, logins } from '../../world/people/people';
import { notes } from '../../world/systems/notes';
import { reports } from '../../world/reports/reports';
import { systems } from '../../world/systems/systems';
import { videoChannels } from '../../world/video/channels';
import { vendorDevices, videoDevices } from '../../world/video/video';
import { readAddress, type Thing } from './address';
import { eventFor, type Sent } from './events';
import { auditRow, type Hint, placeOf } from '../../world/audit/row';
import { written } from '../../world/audit/trail';

/** Calls that are not logged: they only ask, store the state of a list, report a position, or sign in. */
const NOT_LOGGED =
  /\/(armed_status|send_telvor_message|refresh(_channels)?|\w+Report|Geolocation|NearestCustomers|adjusted_cost|CustomerEngagementEmails(\/|%2F)count|sign_in|authenticate)$|\/(TechLocations|Checklist|PersonAppSettings|analyticsUrl|ipResolverUrl)\//;

/**
 * Finds the stored record for a word from `readAddress`. A word without an entry is still logged,
 * but its name and place must then come from the path, the bodies or the panel.
 */
const RECORDS: Readonly<Record<string, (world: World, id: number) => object | undefined>> = {
  customers: (world, id) => world.of(customers).get(id),
  control_systems: (world, id) => world.of(systems).get(id),
  dealers: (world, id) => world.of(dealers).get(id),
  receivers: (world, id) => world.of(receivers).get(id),
  roles: (world, id) => world.of(roles).get(id),
  news_items: (world, id) => world.of(news).get(id),
  notes: (world, id) => world.of(notes).get(id),
  reports: (world, id) => world.of(reports).get(id),
  // `nameIn` and `hintIn` read only certain fields, so rows that keep their name elsewhere are
  // reshaped to fit, here and for credentials.
  integrations(world, id) {
    const integration = world.of(integrations).get(id);
    return integration && { name: integration.ServiceType, DealerId: integration.DealerId };
  },
  referrals: (world, id) => world.of(referrals).get(id),
  'service request': (world, id) => world.of(serviceRequests).get(id),
  credentials(world, id) {
    const card = world.of(cards).get(id);
    return card && { name: card.card_number, control_system_id: card.control_system_id };
  },
  zn_templates: (world, id) => world.of(fieldTemplates).get(id),
  programming_templates: (world, id) => world.of(imageTemplates).get(id),
  programming_backups: (world, id) => world.of(archive).backups.get(id),
  video_devices: (world, id) => world.of(vendorDevices).get(id) ?? world.of(videoDevices).get(id),
  // A channel does not say which system it belongs to, so this comes from its device.
  video_channels(world, id) {
    const channel = world.of(videoChannels).get(id);
    const device = world.of(videoDevices).get(channel?.device_id);
    return channel && { name: channel.name, control_system_id: device?.control_system_id };
  },
  // By the id of the login, or of the person who owns it.
  users: (world, id) => world.of(logins).get(id) ?? world.of(logins).find(({ person_id }) => person_id === id),
};
const recordOf = (world: World, { word, id }: Thing) => (id && RECORDS[word]?.(world, id)) as Sent | undefined;

/** Records that are places themselves. Their creation is logged as a change in that place. */
const PLACES: Readonly<Record<string, keyof Hint>> = { customers: 'customer', control_systems: 'system' };

async function readRecord(text: Promise<string>): Promise<Sent> {
  // An empty body or one that is not JSON counts as an empty record, so that logging can't fail on
  // it.
  try {
    const record: unknown = JSON.parse(await text);
    return isRecord(record) ? record : {};
  } catch {
    return {};
  }
}
/** The record sent. The main service wraps it: `{ customer: { ... } }`. A body with a name is already the record. */
const unwrapped = (record: Sent): Sent => (nameIn(record) ? record : (Object.values(record).find(isRecord) ?? record));

function nameIn(record: Sent): string {
  const person = [record.first_name, record.last_name].filter(Boolean).join(' ');
  const names = [record.name, record.title, record.Title, record.TemplateName, record.ReportName, person];
  // The first text that is not empty wins, so a person's name is used only if there is no name or
  // title. Without any name the result is empty, which lets callers go on to their next source
  // with `||`.
  return names.find((name): name is string => typeof name === 'string' && name !== '') ?? '';
}

function hintIn(record: Sent): Hint {
  // A login keeps its place in `accessible_id`, which is the id of a customer or of a dealer,
  // depending on its type.
  const { accessible_type: type, accessible_id } = record;
  return {
    system: record.PanelId ?? record.ControlSystemId ?? record.control_system_id ?? record.controlSystemId,
    customer: record.customer_id ?? (type === 'Customer' && accessible_id),
    dealer: record.dealer_id ?? record.DealerId ?? (type === 'Dealer' && accessible_id),
  };
}

/** The name of a panel's item, or its new name if it is renamed. For arming, the names of the areas. */
function itemName(world: World, panel: unknown, { word, id }: Thing, sent: Sent): string {
  const namesOf = (concept: string, numbers: readonly unknown[]) =>
    (panelOf(world, panel)?.copy.list(concept as ProgrammedConcept) ?? [])
      .filter(({ number }) => numbers.includes(Number(number)))
      .map(nameIn);
  if (word === 'arm' || word === 'disarm') return namesOf('area_informations', numbersIn(sent.areas)).join(', ');
  if (!Object.hasOwn(PANEL_CONCEPTS, word)) return '';
  // A deletion sends no name, so it is looked up in the panel's copy. This happens after the call.
  return nameIn(sent) || namesOf(word, [id]).join('');
}

/** The panels of a group of jobs. Other calls concern only one place. */
function panelsIn({ SchedulerJobs }: Sent): Hint[] {
  const hints = Array.isArray(SchedulerJobs) ? SchedulerJobs.filter(isRecord).map(hintIn) : [];
  // The empty hint makes the loop in `watch` run once for calls without jobs.
  return hints.length ? hints : [{}];
}

/** Adds the kind of person for the log: "App User|Una O'Neil". */
const withKind = (name: string, { accessible_type }: Sent) =>
  accessible_type ? `${accessible_type === 'Customer' ? 'App User' : 'Personnel'}|${name}` : name;

/** Notes the record before the call changes or deletes it. Returns a function that writes the row into the log. */
function watch(call: Call, who: Login): () => Promise<void> {
  const { world } = call.var;
  const { method, path } = call.req;
  const { within, about, verb, place } = readAddress(path);
  const known = recordOf(world, about);
  // For `video_devices/21001/test_connection`, the last word has no record, so the device around
  // it gives name and place.
  const record =
    known ?? (['users', 'video_devices'].includes(within.word) ? recordOf(world, within) : undefined) ?? {};
  // Must be looked up before the call: once a system is deleted, its customer can no longer be
  // found through it.
  const before = placeOf(world, place, hintIn(call.req.query()), hintIn(record));
  const isUpdate = ['PUT', 'PATCH'].includes(method) || about.word === 'upload_image';

  return async () => {
    const isForm = call.req.header('content-type')?.startsWith('multipart/');
    const sent = isForm ? {} : await readRecord(call.req.text());
    // The answer is read from a clone, because a body can be read only once and the caller still
    // needs it.
    const [item, answer] = [unwrapped(sent), unwrapped(await readRecord(call.res.clone().text()))];
    // A number sent as "005" becomes 5. If there is none, `Number` gives NaN, which turns into
    // undefined.
    const id = about.id ?? (Number(item.number ?? answer.id ?? answer.Id ?? item.Id) || undefined);
    // The record found before the call is held, not copied. A user renamed in place therefore
    // appears with the new name, and a deleted record can still be named.
    const name =
      itemName(world, place.system, { word: about.word, id }, item) || nameIn(record) || nameIn(item) || nameIn(answer);
    // A special event replaces all of the usual fields. Otherwise, a POST to a record that already
    // exists is logged as PUT.
    const fields = eventFor(method, path)?.(world, sent, record) ?? {
      event_type: verb ?? (method === 'POST' && known ? 'PUT' : method),
      api: within.word,
      ...(about === within
        ? { api_id: id ?? null }
        : { api_id: within.id ?? null, concept: about.word, concept_id: id ?? null }),
      concept_item_name: isUpdate ? withKind(name, record) : name,
    };
    // The path of a creation has no id yet, so the new customer or system becomes its own place,
    // with the id from the answer.
    const created = about.id ? undefined : PLACES[about.word];
    for (const panel of panelsIn(sent)) {
      const after = placeOf(world, panel, created ? { [created]: id } : {}, place, hintIn(sent), hintIn(item));
      // What was known before the call wins over what is found after it.
      const row = auditRow(who, world.clock.now(), { ...after, ...before }, fields);
      // The job is kept with the row because a panel may still refuse the command later, and then
      // it was no change.
      world.of(written).push({ row, job: world.of(jobs).get(String(answer.uuid)) });
    }
  };
}

/** Handles a call. If it was accepted and has changed something, writes a row into the audit log. */
export async function audited(call: Call, who: Login, serve: () => Promise<unknown>): Promise<void> {
  const { method, path } = call.req;
  const changes = ['POST', 'PUT', 'PATCH', 'DELETE'].includes(method) && !NOT_LOGGED.test(path);
  // Must run before `serve`, which may change or delete the record.
  const write = changes ? watch(call, who) : undefined;
  await serve();
  // Only a status from 200 to 299 leaves a row. If `serve` throws, this line is not reached.
  if (call.res.ok) await write?.();
}
