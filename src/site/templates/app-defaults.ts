import { hasStatus } from '@/common/api/http';
import { inTurn, saveEdits } from '@/common/api/save-edits';
import type { DealerDefaults } from '@/common/api/templates';
import { useEditor } from '@/common/forms/editor';
import type { Form } from '@/common/forms/form';
import { allEnded } from '@/common/lib/all-ended';
import { lastRead, noteRead } from '@/common/lib/record-edits';
import { UserService } from '@/common/session/user-service';
import { DealerDefaultsService, type New } from '@/common/templates/dealer-defaults-service';
import { alerts } from '@/common/ui/alerts';
import { named } from '@/common/ui/failures';
import { useReading } from '@/common/ui/reading';
import { reactive } from 'vue';

const KINDS = ['services_defaults', 'app_user_defaults'] as const;
type Kind = (typeof KINDS)[number];
type Records = { [K in Kind]?: DealerDefaults[K] | New<DealerDefaults[K]> };

/** A system can have only one of the two apps. */
const OTHER_APP: Readonly<Record<string, string>> = {
  arming_app_enabled: 'full_app_enabled',
  full_app_enabled: 'arming_app_enabled',
};
type Fields = Record<string, unknown>;
export const isOn = (record: object, field: string): boolean =>
  (record as Fields)[field] === (field === 'video_level' ? 'premium' : true);

/** Turns a setting on or off. If that puts it back, it has the stored value again, which can also be none. */
function put(record: object, field: string, now: boolean): void {
  const stored = lastRead(record) as Fields;
  const value = field === 'video_level' ? (now ? 'premium' : 'none') : now;
  (record as Fields)[field] = isOn(stored, field) === now ? stored[field] : value;
}
/** Turning on one of the apps turns off the other one. Turning it off again brings back what is stored of that. */
export function turn(record: object, field: string, now: boolean): void {
  put(record, field, now);
  const other = OTHER_APP[field];
  if (other) put(record, other, !now && isOn(lastRead(record)!, other));
}

/** The name under which unsaved changes of the app settings are kept. */
export const APP_DEFAULTS = 'app defaults';

const isNew = (record: object | undefined): boolean => record !== undefined && 'isNew' in record;

/** The app settings for new systems: those that the dealer has stored, or blank records. */
export function useAppDefaults(form: Form) {
  const dealer_id = UserService.dealer_id!;
  /** Who saves and clears at once gets what they pressed last. */
  const forEachKind = (change: (kind: Kind) => Promise<unknown> | undefined) =>
    inTurn(`app defaults of ${dealer_id}`, () => allEnded(KINDS.map(change)));

  async function read(kind: Kind): Promise<object> {
    try {
      return await DealerDefaultsService.getDealerDefaults(dealer_id, kind, null);
    } catch (failure) {
      if (!hasStatus(failure, 404)) throw failure;
      return DealerDefaultsService.newDealerDefaults(dealer_id, kind);
    }
  }
  function take(records: Records, kind: Kind, record: object): void {
    Object.assign(records, { [kind]: record });
    noteRead(record);
  }

  async function load(): Promise<Required<Records>> {
    const found = await Promise.all(KINDS.map(read));
    const records = reactive<Records>({});
    KINDS.forEach((kind, place) => take(records, kind, found[place]));
    form.pristine();
    return records as Required<Records>;
  }
  const reading = useReading('defaults', load, { failed: 'Error getting default template' });

  async function store(kind: Kind): Promise<void> {
    const records = reading.value!;
    const saved = await saveEdits<object, object>(`${kind} of ${dealer_id}`, records[kind], {
      read: () => read(kind),
      finish(next) {
        // Without `isNew` the record differs from what was read. So a new one is stored even if nobody has edited it.
        const { isNew: _, ...stored } = next as { isNew?: true };
        return stored;
      },
      write: (next, now) =>
        isNew(now)
          ? DealerDefaultsService.createDealerDefaults(dealer_id, kind, next as New<DealerDefaults[Kind]>)
          : DealerDefaultsService.updateDealerDefaults(dealer_id, kind, next as DealerDefaults[Kind]),
    });
    take(records, kind, saved);
  }

  const editor = useEditor(form, {
    mayEdit: UserService.canEditDealerSettings(),
    name: () => 'Hearthview defaults',
    of: () => APP_DEFAULTS,
    write: () => forEachKind(store),
    failed: 'Error saving Hearthview defaults',
    saved: () => 'Hearthview Defaults Saved',
    leave: () => {}, // the page stays open
    back: reading.read,
  });

  return {
    ...editor,
    reading,
    async clear(): Promise<void> {
      const remove = (kind: Kind) =>
        isNew(reading.value![kind]) ? undefined : DealerDefaultsService.deleteDealerDefaults(dealer_id, kind);
      try {
        await named('Error clearing Hearthview defaults', forEachKind(remove));
        alerts.push({ type: 'success', text: 'Hearthview Defaults Cleared' });
      } finally {
        await reading.read();
      }
    },
  };
}
