import type { CustomReport } from '@/common/reports/custom-report';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import { QBtn } from 'quasar';
import { h } from 'vue';

// What lists of stored reports have in common.

/** Its name, which opens it. */
export const nameCell = ({ ReportName }: CustomReport, open: () => void) =>
  h(QBtn, { flat: true, color: 'primary', padding: 'none', label: ReportName, onClick: open });

export const scheduledCell = ({ Enabled }: CustomReport) => h(ConvertBool, { value: Enabled, type: 'check' });

/** One that is never mailed has none, whatever is stored of it. */
export const frequencyOf = ({ Enabled, CronDescription }: CustomReport): string => (Enabled ? CronDescription : '');

/** On two lines where one would be too long: the end of a schedule is its hour. */
export const longText = (text: string) => h('span', { class: 'wrapped', style: 'min-width: min(13rem, 45vw)' }, text);
