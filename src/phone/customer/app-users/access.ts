import type { PermissionEntry } from '@/common/people/base-user';
import { hasPanel } from '@/common/people/editor/permissions';
import type { UserEdit } from '@/common/people/editor/user-edit';
import { PanelCapabilitiesService } from '@/common/programming/capabilities';

/** One right of an app user, as its list of systems needs it. */
export interface Access {
  readonly title: string;
  readonly rows: () => readonly PermissionEntry[];
  readonly isOn: (row: PermissionEntry) => boolean;
  /** Whether the system supports this right. */
  readonly fits: (row: PermissionEntry) => boolean;
  readonly set: (row: PermissionEntry, isOn: boolean) => void;
  readonly setAll: (isOn: boolean) => void;
}

const TITLES: Readonly<Record<string, string>> = {
  'Enable Reports': 'Reports',
  'Admin Profiles': 'Linked Profiles',
};

/** The rights of an app user: first the access to systems, then what they may do there. */
export function accessOf(editor: UserEdit): Access[] {
  const allowed = () => editor.rows.filter(({ panel_access }) => panel_access);
  return [
    {
      title: 'System Access',
      rows: () => editor.rows,
      isOn: (row) => row.panel_access === true,
      fits: () => true,
      set: editor.systemClicked,
      setAll: (isOn) => (isOn ? editor.selectAllPanels() : editor.deselectAllPanels()),
    },
    ...editor.grants.map(({ field, label, fits }): Access => ({
      title: TITLES[label] ?? label,
      rows: allowed,
      isOn: (row) => row[field],
      fits: field.startsWith('remote_panic')
        ? (row) => hasPanel(row) && PanelCapabilitiesService.supportsRemotePanic(row as never)
        : fits,
      set: (row, isOn) => editor.grantClicked(row, field, isOn),
      setAll: (isOn) => editor.setFieldValue(field, isOn),
    })),
  ];
}
