/*
 * Builds the columns of a table in which the app user's rights are ticked, system by system. The
 * checkboxes hold no state: they show what the row says and hand each click to the editor, which
 * is expected to change the rows. A readonly form disables both the boxes and the bulk buttons in
 * the heads.
 */
import type { Grants } from '@/common/api/people';
import type { PermissionEntry } from '@/common/people/base-user';
import type { UserEdit } from '@/common/people/editor/user-edit';
import type { Column } from '@/common/widgets/table/columns';
import { QBtn, QCheckbox } from 'quasar';
import { h } from 'vue';

/**
 * Returns a render function, so isClosed is asked anew at each rendering and the buttons follow
 * the form.
 */
const head = (label: string, isClosed: () => boolean, set: (isOn: boolean) => void) => () => {
  const button = (text: string, isOn: boolean) =>
    h(QBtn, {
      flat: true,
      color: 'primary',
      label: text,
      'aria-label': `${label}: ${text}`,
      disable: isClosed(),
      onClick: () => set(isOn),
    });
  return h('div', { class: 'bulk' }, [label, h('div', [button('All', true), button('None', false)])]);
};

interface Box {
  label: string;
  isOn: (row: PermissionEntry) => boolean;
  isOpen?: (row: PermissionEntry) => boolean;
  tick: (row: PermissionEntry, isOn: boolean) => void;
  tickAll: (isOn: boolean) => void;
}

/** One row for each system, one column for each right. */
export function permissionColumns(editor: UserEdit): Column<PermissionEntry>[] {
  const isClosed = () => editor.form.isReadonly;
  const boxes = (key: string, { label, isOn, isOpen = () => true, tick, tickAll }: Box): Column<PermissionEntry> => ({
    key,
    label,
    // The column has no value of its own, as the checkbox in the cell reads the row directly.
    value: () => null,
    head: head(label, isClosed, tickAll),
    cell: (row) =>
      h(QCheckbox, {
        modelValue: isOn(row),
        disable: isClosed() || !isOpen(row),
        'aria-label': `${label}, ${row.system_name}`,
        'onUpdate:modelValue': (now: boolean) => tick(row, now),
      }),
  });

  return [
    boxes('panel_access', {
      label: 'System Access',
      isOn: (row) => row.panel_access === true,
      tick: editor.systemClicked,
      tickAll: (isOn) => (isOn ? editor.selectAllPanels() : editor.deselectAllPanels()),
    }),
    { key: 'system_name', label: 'System', value: (row) => row.system_name },
    ...editor.grants.map(({ field, label, fits }) =>
      boxes(field, {
        label,
        isOn: (row) => row[field as keyof Grants],
        // A right can be ticked only while the row has system access and the grant fits it.
        // Without access its box stays visible but disabled.
        isOpen: (row) => row.panel_access === true && fits(row),
        tick: (row, isOn) => editor.grantClicked(row, field, isOn),
        tickAll: (isOn) => editor.setFieldValue(field, isOn),
      }),
    ),
  ];
}
