import { log } from '@/common/lib/log';
import { isMissing } from '@/common/lib/model';
import { headline } from '@/common/filters/text';
import type { Alert } from './alerts';
import { isSilent } from './failures';

type Open = Record<string, unknown>;
const isRecord = (value: unknown): value is Open => typeof value === 'object' && value !== null;
const at = (value: unknown, ...names: string[]) =>
  names.reduce<unknown>((inner, name) => (isRecord(inner) ? inner[name] : undefined), value);

/** Turns "postal_code" into "Postal code". */
const humanise = (field: string) =>
  field
    .replace(/_ids?$/, '')
    .replaceAll('_', ' ')
    .replace(/^./, (letter) => letter.toUpperCase());

const listed = (errors: unknown, name: (field: string) => string) =>
  Array.isArray(errors)
    ? errors.map((one) => at(one, 'message') ?? one).join(' ')
    : isRecord(errors)
      ? Object.entries(errors)
          .map(([field, texts]) => `${name(field)}${[texts].flat().join(', ')}. `)
          .join('')
      : undefined;

/** Whether it is a fault of the program. Its message means nothing to users, and only goes into the log. */
const isProgramError = (value: unknown) =>
  value instanceof Error && /^(Type|Reference|Range|Syntax|URI|DataClone)Error$/.test(value.name);

/** The message in an answer, from the first of the fields where it can be. */
function detailOf(failure: unknown): unknown {
  if (!isRecord(failure)) return failure;
  if (isProgramError(failure)) return '';
  if ('error' in failure) return failure.error;
  if (failure.status === 'error') {
    if ('error_message' in failure) return failure.error_message;
    if ('errors' in failure) return listed(failure.errors, (field) => (field === 'base' ? '' : `${field} `));
  }
  const ofJob = at(failure, 'data', 'job', 'details', 'message');
  if (ofJob) return ofJob;
  if (at(failure, 'job', 'status') === 'error' && at(failure, 'job', 'details', 'message'))
    return at(failure, 'job', 'details', 'message');
  const inner = at(failure, 'data', 'error');
  if (inner) return at(inner, 'innererror') ? (Number(failure.status) > 0 ? failure.status : '') : inner;
  const errors = at(failure, 'data', 'errors');
  if (errors) return listed(errors, (field) => `${humanise(field)} `);
  if (typeof failure.statusText === 'string') return failure.statusText.trim();
  return failure instanceof Error ? failure.message : failure;
}

const plain = (value: unknown) =>
  (typeof value === 'string' ? value : (JSON.stringify(value) ?? '')).replaceAll('"', '').trim();
/** Some services send a code in place of a message, like "card_declined". */
const readable = (text: string) => (/^[a-z]+(_[a-z]+)+$/.test(text) ? text.replaceAll('_', ' ') : text);

/** The text of an alert for the user. Undefined if there is nothing to say. Logs what the text leaves out. */
export function readAlert({ type, title, text, json }: Alert): { title?: string; text: string } | undefined {
  if (!type || isSilent(json) || isSilent(text)) return undefined;
  const failures: unknown[] = json instanceof AggregateError ? json.errors : [json];
  for (const failure of failures.filter(isProgramError)) log.error(failure);
  if ((text ?? json) === undefined || (text === null && json === null)) return undefined;
  const said = headline(String(text ?? ''));
  const detail = isMissing(json) ? '' : headline(readable(plain(detailOf(json))));
  const line = [...new Set([said, detail])].filter(Boolean).join(' - ');
  return { title, text: !line || line.toLowerCase() === 'null' ? 'An unknown error occurred' : line };
}
