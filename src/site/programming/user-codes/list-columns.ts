/*
 * Builds the columns of the user code list from the state that `useUserCodeList` shares: cards,
 * revealed codes and pending jobs. The cells look up their user there by number or credential. The
 * final array decides which columns appear, depending on the panel, the data and the rights of the
 * user.
 */
import { isLargePanel } from '@/common/config/panel-models';
import { isFromVersion } from '@/common/programming/capabilities';
import type { Item } from '@/common/programming/types';
import { isLinkedUser } from '@/common/programming/user-codes/edit';
import { UserService } from '@/common/session/user-service';
import type { Column } from '@/common/widgets/table/columns';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import StateMark from '@/common/widgets/state-mark.vue';
import { h } from 'vue';
import { deleteIcon } from '../../tables/delete-button';
import type { UserCodeList } from './user-code-list';

/** For columns that say the same in every row: a search would find all users by them. */
const unsearched = () => '';

export function columnsOf({ panel, entry, cards, revealed, jobs, destroy }: UserCodeList, keepsCodes: boolean) {
  const link: Column<Item>['link'] = {
    to: 'app.panel_programming.user_codes_edit',
    // While a job for this user is pending there are no parameters for the link, just as the edit
    // cell then shows a waiting mark.
    params: (user) => (jobs.of(user.number) ? undefined : { user_number: String(user.number) }),
    right: () => true,
  };
  const number: Column<Item> = {
    key: 'number',
    label: 'Number',
    // The value is numeric and the text keeps leading zeros: '0008' gives 8 here and '0008' below.
    value: (user) => Number(user.number),
    text: (user) => String(user.number ?? ''),
  };
  const name: Column<Item> = {
    key: 'name',
    label: 'Name',
    value: (user) => String((user.name ?? '') as string).trim(),
    link, // a narrow screen doesn't show the buttons in the last columns
  };
  const card: Column<Item> = {
    key: 'card',
    label: 'Card Number (External)',
    value: (user) => cards.assigned.get(Number(user.credential_id))?.card_number,
  };
  const code: Column<Item> = {
    key: 'code',
    label: 'User Code (Internal)',
    // Undefined until the code has been read, empty if reading failed, and 'N/A' if the answer was
    // not a number.
    value: (user) => revealed.codes.get(user.number),
  };
  const stored: Column<Item> = {
    key: 'stored',
    label: 'Stored',
    value: (user) => user.stored === true,
    text: unsearched,
    cell: (user) => h(ConvertBool, { value: user.stored === true, type: 'check' }),
  };
  const status: Column<Item> = {
    key: 'status',
    label: 'Status',
    value: (user) => (user.active === 'Y' ? 'Active' : 'Inactive'),
    text: unsearched,
    cell: (user) => h('span', user.active === 'Y' ? 'Active' : 'Inactive'),
  };
  const edit: Column<Item> = {
    key: 'edit',
    label: '',
    value: unsearched,
    // A pending job comes first. Otherwise linked users get 'View' even from those who may edit.
    cell(user) {
      const job = jobs.of(user.number);
      if (job) return h(StateMark, { state: 'waiting', label: job.label });
      return h('span', isLinkedUser(panel, user) || !UserService.canEditUserCodes() ? 'View' : 'Edit');
    },
    link,
  };
  const remove: Column<Item> = {
    key: 'delete',
    label: '',
    value: unsearched,
    // A user with a pending job can't be deleted: an empty span takes the place of the icon.
    cell: (user) =>
      jobs.of(user.number)
        ? h('span')
        : deleteIcon({
            run: () => destroy(user),
            title: `Delete ${String(name.value(user))}`,
            message: 'Are you sure you want to delete this user? Codes on other systems stay.',
            yes: 'Confirm',
            disable: isLinkedUser(panel, user),
            'aria-label': `Delete User ${String(name.value(user))}`,
          }),
  };

  // `code` and `stored` exclude each other: switching on the codes swaps one for the other. Status
  // needs both a large panel and software from version 172.
  return [
    number,
    name,
    ...(cards.assigned.size ? [card] : []),
    ...(keepsCodes ? [revealed.isOn ? code : stored] : []),
    ...(isLargePanel(entry) && isFromVersion(172, entry.software_version) ? [status] : []),
    edit,
    ...(UserService.canEditUserCodes() ? [remove] : []),
  ];
}
