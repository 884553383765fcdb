import { send } from '@/common/api/http';
import { isZNLPlus } from '@/common/config/panel-models';
import type { Item } from '@/common/programming/types';

/**
 * What is prepared for a model: a file with its zones, which lack only the serial numbers, and the siren's output
 * number.
 */
interface Template {
  readonly file: string;
  readonly siren: number;
}

export const templateOf = (model?: string | null): Template =>
  isZNLPlus(model) ? { file: 'zone_info_fast_znl_plus', siren: 61 } : { file: 'zone_info_fast_znl', siren: 41 };

/** The files are part of the site, so they are read from the site's own address. */
export const readZones = ({ file }: Template): Promise<Item[]> =>
  send({ url: `${import.meta.env.BASE_URL}app/common/programming/${file}.json`, as: 'json' });
