import { hasStatus } from '@/common/api/http';
import type { ModemUpgradeSettings, QualifiedCustomer } from '@/common/api/modems';
import {
  ModemUpgradeCustomersService,
  ModemUpgradeSettingsService,
  ModemUpgradeUnavailableDatesService,
} from '@/common/field-work/modem-upgrades';
import { log } from '@/common/lib/log';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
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
function fromText(choices: Choices, text: string | null): string[] {
  const names = (text ?? '').replace(/\s/g, '').toLowerCase().split(',');
  return choices.map(({ value }) => value).filter((value) => names.includes(value));
}

/** An empty text is no day. */
export const isPast = (day: string) => Date.parse(day) < new Date().setHours(0, 0, 0, 0);

/** When customers may have their modems changed, and which of them are invited to choose a time. */
export function useSunsetDealerAvailability() {
  const DealerId = Number(UserService.dealer_id);

  const settings = {
    DealerId,
    MaxPerSlot: null as number | null,
    Email: '',
    UseStandardMessage: false,
    CustomMessage: '',
    DefaultMessage: STANDARD_MESSAGE,
  };
  const page = reactive({
    state: 'busy' as 'busy' | 'failed' | 'ready',
    /** The dealer has no settings yet. */
    isNew: false,
    settings,
    days: [] as readonly string[],
    hours: [] as readonly string[],
    /** The first moments of the days on which there are no visits. */
    excluded: [] as string[],
    customers: [] as readonly QualifiedCustomer[],
    /** The ids of those invited. */
    invited: [] as readonly number[],
    getAllData,
    handleExcludedDate,
    save,
  });

  async function storedSettings(): Promise<ModemUpgradeSettings | undefined> {
    try {
      return await ModemUpgradeSettingsService.getModemUpgradeSettings(DealerId);
    } catch (failure) {
      if (!hasStatus(failure, 404)) throw failure;
      return undefined;
    }
  }

  /** A save replaces all that is stored, so there is none before everything has come. */
  async function getAllData(): Promise<void> {
    page.state = 'busy';
    try {
      const [qualified, invited, dates, stored] = await Promise.all([
        ModemUpgradeCustomersService.getModemUpgradeQualifiedCustomers(DealerId),
        ModemUpgradeCustomersService.getModemUpgradeCustomers(DealerId),
        ModemUpgradeUnavailableDatesService.getModemUpgradeUnavailableDates(DealerId),
        storedSettings(),
      ]);
      page.isNew = !stored;
      page.customers = qualified;
      const chosen = new Set(invited.map(({ CustomerId }) => CustomerId));
      page.invited = qualified.map(({ id }) => id).filter((id) => page.isNew || chosen.has(id));
      page.excluded = dates.map(({ UnavailableDate }) => new Date(UnavailableDate).toISOString()).toSorted();
      if (stored) {
        const { CustomMessage } = stored;
        page.settings = { ...stored, DealerId, CustomMessage: CustomMessage ?? '', DefaultMessage: STANDARD_MESSAGE };
        page.days = fromText(DAYS, stored.DaysAvailable);
        page.hours = fromText(HOURS, stored.HoursAvailable);
      }
      page.state = 'ready';
    } catch (failure) {
      log.error(failure);
      page.state = 'failed';
    }
  }

  function handleExcludedDate(date: string, action: 'adopt' | 'strangle'): void {
    const others = page.excluded.filter((one) => one !== date);
    if (action === 'strangle') page.excluded = others;
    else if (date && !isPast(date)) page.excluded = [...others, date].toSorted();
  }

  async function saveSettings(): Promise<void> {
    const record = {
      ...page.settings,
      MaxPerSlot: Number(page.settings.MaxPerSlot),
      CustomMessage: page.settings.CustomMessage || STANDARD_MESSAGE,
      DaysAvailable: toText(DAYS, page.days),
      HoursAvailable: toText(HOURS, page.hours),
    };
    if (page.isNew) await ModemUpgradeSettingsService.createModemUpgradeSettings(record);
    else await ModemUpgradeSettingsService.updateModemUpgradeSettings(record);
    page.isNew = false; // if the rest fails, the next try changes them
  }

  /** True once everything is stored. */
  async function save(): Promise<boolean> {
    const invited = new Set(page.invited);
    const customers = page.customers
      .filter(({ id }) => invited.has(id))
      .map((customer) => ({ DealerId: customer.dealer_id, CustomerId: customer.id }));
    const dates = page.excluded.map((SelectedDate) => ({ SelectedDate }));
    const results = await Promise.allSettled([
      saveSettings(),
      ModemUpgradeCustomersService.batchCreateModemUpgradeCustomers(customers, DealerId),
      ModemUpgradeUnavailableDatesService.batchCreateModemUpgradeUnavailableDates(dates, DealerId),
    ]);
    const failed = results.find((result) => result.status === 'rejected');
    if (failed) alerts.push({ type: 'error', text: 'Error saving Sunset Upgrade Settings.', json: failed.reason });
    else alerts.push({ type: 'success', text: 'Sunset Upgrade Settings have been saved!' });
    return !failed;
  }

  void getAllData();
  return page;
}
