/*
 * Lists the dealer's records that two people change at the same time, each with both changes in
 * its expected result. Some rows work on a service object, others on the state behind a page,
 * which is opened here without its component. Such a page loads on its own, so the openers wait
 * with `hasRead` before they touch its values. The rows also serve the test of lost answers, which
 * opens a record again after saving it.
 */
import { DealerService } from '@/common/customers/dealer-service';
import { IpWhitelistService } from '@/common/session/ip-whitelist-service';
import { UserService } from '@/common/session/user-service';
import { useIntegrationSettings } from '@/site/dealer/integrations/integration-settings';
import { useReceiverEdit } from '@/site/dealer/receivers/receiver-edit';
import { useAllowList } from '@/site/dealer/settings/allow-list';
import { useReferralOffer } from '@/site/dealer/settings/referral-offer';
import { useSecureIds } from '@/site/dealer/settings/secure-ids';
import { useSunsetDealerAvailability } from '@/site/modem-upgrades/sunset-dealer-availability';
import { useNewsItems } from '@/site/news/news-items';
import { vi } from 'vitest';
import { effectScope } from 'vue';
import { atPlace, form, hasRead, row } from './play';

const dealer_id = 741;

async function openDealer(): Promise<DealerService> {
  const dealer = new DealerService({ dealer_id });
  await dealer.get();
  return dealer;
}

async function openNewsItem() {
  // Scrolling does nothing here, so the item can be opened without a real window.
  vi.stubGlobal('scrollTo', () => {});
  // The scope owns the watchers and computed values that a component would own otherwise.
  const news = effectScope().run(() => useNewsItems(form))!;
  await hasRead(news.newsItems);
  // The last item is taken both times, so a reopened record is the same one as long as saving
  // keeps the order.
  await news.newsItemClick(news.newsItems.value!.at(-1)!);
  return news;
}

async function openSedona() {
  // The page is opened only after the session has its dealer and that dealer's integrations have
  // been read, so the order of these awaits matters.
  await UserService.setDealerInfo(new DealerService({ dealer_id: 381 }));
  await UserService.dealerInfo!.getDealerIntegrations(381);
  const page = atPlace('app.dealer.integration_settings_edit', {}, () => useIntegrationSettings(form));
  await hasRead(page.preference);
  return page;
}

async function openUpgrades() {
  const reading = effectScope().run(useSunsetDealerAvailability)!;
  await hasRead(reading);
  return reading.value!;
}
/** The first of January in so many years, a day on which there are no visits. */
const newYear = (years: number) => new Date(new Date().getFullYear() + years, 0, 1).toISOString();

export const rows = [
  row({
    what: 'dealer',
    open: openDealer,
    // The array only joins two assignments in one expression. Both people change the same receiver
    // configuration, but different fields of it, so the merge has to reach into the nested list.
    theirs: (dealer) => [(dealer.city = 'Bend'), (dealer.receiver_configurations![0].test_days = 3)],
    mine: (dealer) => [(dealer.phone_2 = '5035550177'), (dealer.receiver_configurations![0].open_close = true)],
    save: (dealer) => dealer.updateDealer(),
    seen: ({ city, phone_2, receiver_configurations: receivers }) => [
      city,
      phone_2,
      receivers![0].test_days,
      receivers![0].open_close,
    ],
    expected: ['Bend', '5035550177', 3, true],
  }),
  row({
    what: 'secure ids',
    open: openDealer,
    // They make the second id the primary one while the other person closes it. The expected
    // result has it closed, with Central A as the primary id.
    theirs(dealer) {
      useSecureIds(dealer).updatePrimary(dealer.master_identifiers![1]);
      dealer.master_identifiers![2].name = 'Night';
    },
    // Covers a changed and an added entry in one save: the second id is closed, and a fourth is
    // generated.
    mine(dealer) {
      const ids = useSecureIds(dealer);
      dealer.master_identifiers![1].active = false;
      ids.activeCheckboxClicked();
      ids.generateId();
    },
    save: (dealer) => dealer.updateDealer(),
    // Writes each id as one text, such as "Central B, closed", so that name, state and order are
    // compared together.
    seen: ({ master_identifiers: ids = [] }) =>
      ids.map(({ name, active, primary }) => `${name}${active ? '' : ', closed'}${primary ? ', primary' : ''}`),
    expected: ['Central A, primary', 'Central B, closed', 'Night, closed', 'Northstar Alarm Secure ID 4'],
  }),
  row({
    what: 'IP whitelist',
    open: async () => useAllowList(dealer_id, await IpWhitelistService.getDealerIpWhitelist(dealer_id)),
    theirs: ({ rows: [office] }) => (office.entry.IpAddress = '203.0.113.77'),
    mine: ({ rows: [office] }) => (office.entry.Description = 'Front Office'),
    save: (list) => list.save(),
    // The warehouse is changed by nobody and is compared to show that its row stays as it was.
    seen: ({ rows: [office, warehouse] }) =>
      [office, warehouse].map(({ entry }) => [entry.Description, entry.IpAddress]),
    expected: [
      ['Front Office', '203.0.113.77'],
      ['Warehouse', '203.0.113.11'],
    ],
  }),
  row({
    what: 'offer to customers',
    async open() {
      const offer = useReferralOffer(dealer_id);
      // The template has to be read first, as both changes write straight into its value.
      await offer.template.read();
      return offer;
    },
    theirs: ({ template }) => (template.value!.ReferredToMessage = 'A siren'),
    mine: ({ template }) => (template.value!.CustomerMessage = 'Two months free'),
    save: (offer) => offer.save(dealer_id),
    seen: ({ template }) => [template.value!.CustomerMessage, template.value!.ReferredToMessage],
    expected: ['Two months free', 'A siren'],
  }),
  row({
    what: 'Sedona settings',
    who: 'kvr.admin@example.org',
    open: openSedona,
    theirs: ({ preference }) => (preference.value!.BranchCode = 'SEA'),
    mine: ({ preference }) => (preference.value!.TermCode = 'COD'),
    save: (page) => page.sendIntegrationChanges(),
    seen: ({ preference }) => [preference.value!.BranchCode, preference.value!.TermCode],
    expected: ['SEA', 'COD'],
  }),
  row({
    what: 'receiver',
    async open() {
      // The id is a string, as it would be when taken from an address.
      const page = atPlace('app.dealer.receivers_edit', { receiver_id: '104001' }, () => useReceiverEdit(form));
      await hasRead(page.receiver);
      return page;
    },
    theirs: ({ receiver }) => (receiver.value!.ip_port = 3062),
    mine: ({ receiver }) => (receiver.value!.name = 'Main'),
    save: (page) => page.save(),
    seen: ({ receiver }) => [receiver.value!.name, receiver.value!.ip_port],
    expected: ['Main', 3062],
  }),
  row({
    what: 'news item',
    who: 'kvr.admin@example.org',
    open: openNewsItem,
    theirs: ({ curNewsItem }) => (curNewsItem.message = '<p>It is mended.</p>'),
    mine: ({ curNewsItem }) => (curNewsItem.title = 'Mended'),
    save: (news) => news.save(),
    seen: ({ curNewsItem }) => [curNewsItem.title, curNewsItem.message],
    expected: ['Mended', '<p>It is mended.</p>'],
  }),
  row({
    what: 'settings of modem upgrades',
    async open() {
      const page = await openUpgrades();
      // Settings that were saved before are used as they are. Otherwise a first set is saved and
      // read again, so that both people start from a stored record.
      if (!page.isNew) return page;
      // Gives both sides something to differ from: one day that can be replaced, and one excluded
      // date that can be removed.
      Object.assign(page, { days: ['mon'], excluded: [newYear(1)] });
      Object.assign(page.settings, { MaxPerSlot: 1, Email: 'office@example.com' });
      await page.save();
      return openUpgrades();
    },
    // Adds Friday and a second excluded date, and drops the first of the invited.
    theirs(page) {
      page.settings.MaxPerSlot = 3;
      page.handleExcludedDate(newYear(2), 'adopt');
      Object.assign(page, { days: ['mon', 'fri'], invited: page.invited.slice(1) });
    },
    // Replaces Monday by Tuesday, removes the first excluded date and drops the last of the
    // invited. Merged entry by entry, Monday is gone and Tuesday and Friday remain, only the date
    // two years ahead is left, and the invited are two fewer than at the start. If one list simply
    // replaced the other, a change would be lost.
    mine(page) {
      page.settings.Email = 'crew@example.com';
      page.handleExcludedDate(newYear(1), 'strangle');
      Object.assign(page, { days: ['tue'], invited: page.invited.slice(0, -1) });
    },
    save: (page) => page.save(),
    seen: ({ settings, days, excluded, invited }) => [
      settings.MaxPerSlot,
      settings.Email,
      days,
      excluded,
      invited.length,
    ],
    expected: [3, 'crew@example.com', ['tue', 'fri'], [newYear(2)], 8],
  }),
];
