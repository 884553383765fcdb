import type { CustomReport } from '@/common/reports/custom-report';
import { mdiCheck } from '@quasar/extras/mdi-v7';
import { QBtn, QIcon } from 'quasar';
import { h } from 'vue';

// What lists of stored reports have in common.

/** Its name, which opens it. */
export const nameCell = ({ ReportName }: CustomReport, open: () => void) =>
  h(QBtn, { flat: true, color: 'primary', padding: 'none', label: ReportName, onClick: open });

const CHECK = { name: mdiCheck, size: '18px', role: 'img', 'aria-hidden': 'false', 'aria-label': 'Yes' };
export const scheduledCell = ({ Enabled }: CustomReport) => (Enabled ? h(QIcon, CHECK) : h('span'));

/** One that is never mailed has none, whatever is stored of it. */
export const frequencyOf = ({ Enabled, CronDescription }: CustomReport): string => (Enabled ? CronDescription : '');

/** On two lines where one would be too long: the end of a schedule is its hour. */
export const longText = (text: string) => h('span', { class: 'wrapped', style: 'min-width: 13rem' }, text);
