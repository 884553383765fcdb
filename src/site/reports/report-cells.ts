import type { CustomReport } from '@/common/reports/custom-report';
import ConvertBool from '@/common/widgets/display/convert-bool.vue';
import { QBtn } from 'quasar';
import { h } from 'vue';

// What lists of stored reports have in common.

/** The report's name, as a button that opens the report. */
export const nameCell = ({ ReportName }: CustomReport, open: () => void) =>
  h(QBtn, { flat: true, color: 'primary', padding: 'none', label: ReportName, onClick: open });

export const scheduledCell = ({ Enabled }: CustomReport) => h(ConvertBool, { value: Enabled, type: 'check' });

/** A report that is never mailed has no frequency, whatever its record contains. */
export const frequencyOf = ({ Enabled, CronDescription }: CustomReport): string => (Enabled ? CronDescription : '');

/** Breaks a long text into two lines, because a schedule ends with its hour. */
export const longText = (text: string) => h('span', { class: 'wrapped', style: 'min-width: min(13rem, 45vw)' }, text);
