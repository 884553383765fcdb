import type { ScoreCriteria } from '@/common/api/customers';
import { customerRating } from '@/common/filters/people';

const COLORS: Readonly<Record<string, string>> = {
  'Below Average': 'negative',
  Average: 'warning',
  Good: 'info',
  Great: 'primary',
  Excellent: 'positive',
};

/** The rating of a score as a word, with its colour. Undefined for a customer without a score. */
export function ratingOf(score: number | undefined): { rating: string; color: string } | undefined {
  const rating = customerRating(score);
  return rating ? { rating: rating.toUpperCase(), color: COLORS[rating] } : undefined;
}

/** The criteria of the score, in the order in which the dialog explains them. */
export const CRITERIA = {
  customer_age: ['Age of Customer', 'This customer has been in Tradewell for at least one year.'],
  app_users: ['App Activity', 'Customer has used app in last 30 days.'],
  app_enabled: ['Hearthview', 'Customer has the Hearthview app.'],
  video_enabled: ['Cameras', 'Customer has at least one Velsor Video camera.'],
  zwave_enabled: ['Automation', 'Customer has z-wave control through Hearthview.'],
  door_enabled: ['Access Doors/Doorbell', 'Customer has door control or a Velsor Video doorbell.'],
  cell_enabled: ['Cellular Communication', 'Customer has cellular as a communication path.'],
  video_verification: [
    'Central Station Video Verification',
    'Customer has Central Station Video Verification enabled.',
  ],
} satisfies Record<keyof ScoreCriteria, [title: string, meaning: string]>;
