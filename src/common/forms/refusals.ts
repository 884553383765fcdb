import { titlecase } from '@/common/filters/text';
import type { Form } from './form';

type Answer =
  | { readonly data?: { readonly errors?: Readonly<Record<string, string | readonly string[]>> } }
  | undefined;

/** Puts what the cloud says of a field there. True when it said nothing else: no message may lie over the fields. */
export function showRefusals(form: Form, failure: unknown, fieldOf = (name: string) => name): boolean {
  const refused = Object.entries((failure as Answer)?.data?.errors ?? {});
  for (const [name, said] of refused) form.set(fieldOf(name), 'panelerrors', [said].flat().map(titlecase).join(', '));
  return refused.length > 0 && refused.every(([name]) => form.control(fieldOf(name)));
}
