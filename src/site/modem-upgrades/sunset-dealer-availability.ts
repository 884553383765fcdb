import { hasStatus } from '@/common/api/http';
import type { ModemUpgradeSettings, QualifiedCustomer } from '@/common/api/modems';
import { saveEdits } from '@/common/api/save-edits';
import {
  ModemUpgradeCustomersService,
  ModemUpgradeSettingsService,
  ModemUpgradeUnavailableDatesService,
} from '@/common/field-work/modem-upgrades';
import { date } from '@/common/filters/dates';
import { allEnded } from '@/common/lib/all-ended';
import { same } from '@/common/lib/model';
import { noteRead } from '@/common/lib/record-edits';
import { HOUR } from '@/common/lib/time-spans';
import { UserService } from '@/common/session/user-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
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
/** The hours at which a visit can begin: from 7AM to 6PM. */
export const HOURS = Array.from({ length: 12 }, (_, place) => place + 7).map((hour) => ({
  value: String(hour),
  label: `${hour % 12 || 12}${hour < 12 ? 'AM' : 'PM'}`,
}));

type Choices = typeof DAYS;
/** The cloud stores a list as "mon,wed,". */
const toText = (choices: Choices, chosen: readonly string[]) =>
  choices.map(({ value }) => (chosen.includes(value) ? `${value},` : '')).join('');
function fromText(choices: Choices, text?: string | null): string[] {
  const names = (text ?? '').replace(/\s/g, '').toLowerCase().split(',');
  return choices.map(({ value }) => value).filter((value) => names.includes(value));
}

/** False for an empty text. */
export const isPast = (day: string) => Date.parse(day) < new Date().setHours(0, 0, 0, 0);

/**
 * An excluded day in words. The cloud stores its midnight in the time zone of whoever has excluded it. Noon is on the
 * same day for colleagues further west, too.
 */
export const showDay = (midnight: string) => date(Date.parse(midnight) + 12 * HOUR, 'shortDate');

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

/** What the cloud has stored, in the form in which the dialog edits it. */
async function read(DealerId: number) {
  const [customers, invited, dates, stored] = await Promise.all([
    ModemUpgradeCustomersService.getModemUpgradeQualifiedCustomers(DealerId),
    ModemUpgradeCustomersService.getModemUpgradeCustomers(DealerId),
    ModemUpgradeUnavailableDatesService.getModemUpgradeUnavailableDates(DealerId),
    storedSettings(DealerId),
  ]);
  const chosen = new Set(invited.map(({ CustomerId }) => CustomerId));
  return {
    isNew: !stored,
    customers: customers as readonly QualifiedCustomer[],
    settings: {
      ...blank(DealerId),
      ...stored,
      DealerId,
      CustomMessage: stored?.CustomMessage ?? '',
      DefaultMessage: STANDARD_MESSAGE,
    },
    days: fromText(DAYS, stored?.DaysAvailable) as readonly string[],
    hours: fromText(HOURS, stored?.HoursAvailable) as readonly string[],
    /** The days without visits, each as its first moment. */
    excluded: dates.map(({ UnavailableDate }) => new Date(UnavailableDate).toISOString()).toSorted(),
    /** The ids of the invited customers. */
    invited: customers.map(({ id }) => id).filter((id) => chosen.has(id)) as readonly number[],
  };
}
type Program = Awaited<ReturnType<typeof read>>;

function writeSettings({ isNew, settings, days, hours }: Program): Promise<unknown> {
  const record = {
    ...settings,
    MaxPerSlot: Number(settings.MaxPerSlot),
    CustomMessage: settings.CustomMessage || STANDARD_MESSAGE,
    DaysAvailable: toText(DAYS, days),
    HoursAvailable: toText(HOURS, hours),
  };
  return isNew
    ? ModemUpgradeSettingsService.createModemUpgradeSettings(record)
    : ModemUpgradeSettingsService.updateModemUpgradeSettings(record);
}

/** Each of these calls replaces everything that is stored of its kind, so only what was edited is sent. */
async function write(next: Program, now: Program): Promise<void> {
  const { customers, excluded, settings } = next;
  const invited = new Set(next.invited);
  const isEdited = (...names: (keyof Program)[]) => names.some((name) => !same(next[name], now[name]));
  await allEnded([
    isEdited('settings', 'days', 'hours') && writeSettings(next),
    isEdited('invited') &&
      ModemUpgradeCustomersService.batchCreateModemUpgradeCustomers(
        customers
          .filter(({ id }) => invited.has(id))
          .map(({ id, dealer_id }) => ({ DealerId: dealer_id, CustomerId: id })),
        settings.DealerId,
      ),
    isEdited('excluded') &&
      ModemUpgradeUnavailableDatesService.batchCreateModemUpgradeUnavailableDates(
        excluded.map((SelectedDate) => ({ SelectedDate })),
        settings.DealerId,
      ),
  ]);
}

/** When customers can get a new modem, and which of them are invited to choose an appointment. */
export function useSunsetDealerAvailability() {
  const dealerId = UserService.dealer_id!;
  return useReading('settings', async () => {
    const page = reactive({
      ...(await read(dealerId)),
      /** The day in the field for days without visits. */
      day: '',

      handleExcludedDate(day: string, action: 'adopt' | 'strangle'): void {
        const others = page.excluded.filter((one) => one !== day);
        if (action === 'strangle') page.excluded = others;
        else if (day && !isPast(day)) page.excluded = [...others, day].toSorted();
      },
      excludeDay(): void {
        page.handleExcludedDate(page.day, 'adopt');
        if (!isPast(page.day)) page.day = '';
      },
      async save(): Promise<void> {
        page.excludeDay(); // it was chosen, but not added yet
        const saving = saveEdits<Program, Program>(`modem upgrades of ${dealerId}`, page, {
          read: () => read(dealerId),
          write,
        });
        await named('Error saving Sunset Upgrade Settings.', saving);
        alerts.push({ type: 'success', text: 'Sunset Upgrade Settings have been saved!' });
      },
    });
    noteRead(page);
    if (page.isNew) page.invited = page.customers.map(({ id }) => id);
    return page;
  });
}
