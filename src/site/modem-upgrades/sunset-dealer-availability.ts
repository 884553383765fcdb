import { hasStatus } from '@/common/api/http';
import type { ModemUpgradeSettings, QualifiedCustomer } from '@/common/api/modems';
import {
  ModemUpgradeCustomersService,
  ModemUpgradeSettingsService,
  ModemUpgradeUnavailableDatesService,
} from '@/common/field-work/modem-upgrades';
import { editsOf, noteRead } from '@/common/lib/whole-record';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { keepToo, typedBefore } from '@/common/ui/leaving';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';

export const MAX_CHAR_COUNT = 640;
const STANDARD_MESSAGE =
  'Your security system currently communicates using a technology which will no longer be available. Both Verizon ' +
  'and AT&T are shutting down this older cellular technology to make way for the future of their networks. It is ' +
  'important we update your alarm system so it will continue to communicate. Please schedule a time below so we can ' +
  'send one of our trained technicians out to upgrade the cellular communicator on your system. Thank you.';

export const DAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'].map((value) => ({
  value,
  label: value.toUpperCase(),
}));
/** The last visit begins at 6PM. */
export const HOURS = Array.from({ length: 12 }, (_, place) => place + 7).map((hour) => ({
  value: String(hour),
  label: `${hour % 12 || 12}${hour < 12 ? 'AM' : 'PM'}`,
}));

type Choices = typeof DAYS;
/** The cloud writes a list as "mon,wed,". */
const toText = (choices: Choices, chosen: readonly string[]) =>
  choices.map(({ value }) => (chosen.includes(value) ? `${value},` : '')).join('');
function fromText(choices: Choices, text?: string | null): string[] {
  const names = (text ?? '').replace(/\s/g, '').toLowerCase().split(',');
  return choices.map(({ value }) => value).filter((value) => names.includes(value));
}

/** An empty text is no day. */
export const isPast = (day: string) => Date.parse(day) < new Date().setHours(0, 0, 0, 0);

const blank = (DealerId: number) => ({
  DealerId,
  MaxPerSlot: null as number | null,
  Email: '',
  UseStandardMessage: false,
  CustomMessage: '',
  DefaultMessage: STANDARD_MESSAGE,
});

async function storedSettings(dealerId: number): Promise<ModemUpgradeSettings | undefined> {
  try {
    return await ModemUpgradeSettingsService.getModemUpgradeSettings(dealerId);
  } catch (failure) {
    if (!hasStatus(failure, 404)) throw failure;
    return undefined;
  }
}

/** So that of a list only the entries count that were added or removed here. */
const rows = <T>(ids: readonly T[]) => ids.map((id) => ({ id }));
const idsOf = <T>(entries: readonly { id: T }[]) => entries.map(({ id }) => id);

/** What the cloud holds now. */
async function read(DealerId: number) {
  const [customers, invited, dates, stored] = await Promise.all([
    ModemUpgradeCustomersService.getModemUpgradeQualifiedCustomers(DealerId),
    ModemUpgradeCustomersService.getModemUpgradeCustomers(DealerId),
    ModemUpgradeUnavailableDatesService.getModemUpgradeUnavailableDates(DealerId),
    storedSettings(DealerId),
  ]);
  const chosen = new Set(invited.map(({ CustomerId }) => CustomerId));
  const held = {
    settings: {
      ...blank(DealerId),
      ...stored,
      DealerId,
      CustomMessage: stored?.CustomMessage ?? '',
      DefaultMessage: STANDARD_MESSAGE,
    },
    days: rows(fromText(DAYS, stored?.DaysAvailable)),
    hours: rows(fromText(HOURS, stored?.HoursAvailable)),
    /** The first moments of the days on which there are no visits. */
    excluded: rows(dates.map(({ UnavailableDate }) => new Date(UnavailableDate).toISOString()).toSorted()),
    invited: rows(idsOf(customers).filter((id) => chosen.has(id))),
  };
  return { isNew: !stored, customers, held };
}
type Held = Awaited<ReturnType<typeof read>>['held'];

/** As the dialog edits them. */
async function openSettings(DealerId: number) {
  const { isNew, customers, held: opened } = await read(DealerId);

  function edits(): (now: Held) => Held {
    const { settings, days, hours, excluded, invited } = page;
    const edited: Held = {
      settings,
      days: rows(days),
      hours: rows(hours),
      excluded: rows(excluded),
      invited: rows(invited),
    };
    noteRead(edited, opened);
    return editsOf(edited);
  }

  /** Each of the three replaces all that is stored, also what a colleague has changed since the dialog was opened. */
  async function send(): Promise<void> {
    const putOn = edits();
    const { isNew, customers, held } = await read(DealerId);
    const { settings, days, hours, excluded, invited } = putOn(held);
    const record = {
      ...settings,
      MaxPerSlot: Number(settings.MaxPerSlot),
      CustomMessage: settings.CustomMessage || STANDARD_MESSAGE,
      DaysAvailable: toText(DAYS, idsOf(days)),
      HoursAvailable: toText(HOURS, idsOf(hours)),
    };
    const chosen = new Set(idsOf(invited));
    const results = await Promise.allSettled([
      isNew
        ? ModemUpgradeSettingsService.createModemUpgradeSettings(record)
        : ModemUpgradeSettingsService.updateModemUpgradeSettings(record),
      ModemUpgradeCustomersService.batchCreateModemUpgradeCustomers(
        customers
          .filter(({ id }) => chosen.has(id))
          .map(({ id, dealer_id }) => ({ DealerId: dealer_id, CustomerId: id })),
        DealerId,
      ),
      ModemUpgradeUnavailableDatesService.batchCreateModemUpgradeUnavailableDates(
        idsOf(excluded).map((SelectedDate) => ({ SelectedDate })),
        DealerId,
      ),
    ]);
    const failed = results.find((result) => result.status === 'rejected');
    if (failed) throw failed.reason;
  }

  const page = reactive({
    settings: { ...opened.settings },
    days: idsOf(opened.days) as readonly string[],
    hours: idsOf(opened.hours) as readonly string[],
    excluded: idsOf(opened.excluded),
    customers: customers as readonly QualifiedCustomer[],
    /** The ids of those invited. */
    invited: idsOf(isNew ? customers : opened.invited) as readonly number[],

    handleExcludedDate(date: string, action: 'adopt' | 'strangle'): void {
      const others = page.excluded.filter((one) => one !== date);
      if (action === 'strangle') page.excluded = others;
      else if (date && !isPast(date)) page.excluded = [...others, date].toSorted();
    },
    async save(): Promise<void> {
      await named('Error saving Sunset Upgrade Settings.', send());
      alerts.push({ type: 'success', text: 'Sunset Upgrade Settings have been saved!' });
    },
  });
  return page;
}

/** Days and customers are chosen by buttons, too. They wait under this name while a session ends. */
const LISTS = 'lists of the sunset upgrades';

/** When customers may have their modems changed, and which of them are invited to choose a time. */
export function useSunsetDealerAvailability() {
  const dealerId = UserService.dealer_id!;
  const reading = useReading('settings', async () => {
    const page = await openSettings(dealerId);
    return Object.assign(page, typedBefore<object>(LISTS)[0]);
  });
  const take = () => {
    const { excluded, invited } = reading.value ?? {};
    return excluded ? [{ excluded, invited }] : [];
  };
  keepToo(LISTS, take);
  return reading;
}
