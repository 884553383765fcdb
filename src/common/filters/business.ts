/*
 * Turns stored codes for jobs, orders, payments and charts into words for display through
 * `wordsFor`. The input is also passed as the last argument, so a code without an entry is shown
 * unchanged.
 */
import { wordsFor } from '@/common/lib/words-for';

const JOBS = { install: 'New Install', service: 'Service Request' };
export const jobType = <T>(input: T) => wordsFor(JOBS, input, input);

const ORDERS = { diy: 'Company Store', pellora: 'Pellora', sales_app: 'Sales App' };
export const store_dash_order_type = <T>(input: T) => wordsFor(ORDERS, input, input);

const PAYMENTS = { 'VELSOR AUTO PYMNT': 'Auto-Pay', 'VELSOR WEB PYMNT': 'One-Time' };
export const paymentDescription = <T>(input: T) => wordsFor(PAYMENTS, input, input);

const CHARTS = { LineChart: 'Line', AreaChart: 'Area', PieChart: 'Pie', BarChart: 'Bar', ColumnChart: 'Column' };
export const chart_name = <T>(input: T) => wordsFor(CHARTS, input, input);
