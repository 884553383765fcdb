import { send } from '@/common/api/http';
import { isZNLPlus } from '@/common/config/panel-models';
import type { Item } from '@/common/programming/types';

/** What is ready for a model: its zones, which only lack the serial numbers of their devices, and its siren's place. */
interface Template {
  readonly file: string;
  readonly siren: number;
}

export const templateOf = (model?: string | null): Template =>
  isZNLPlus(model) ? { file: 'zone_info_fast_znl_plus', siren: 61 } : { file: 'zone_info_fast_znl', siren: 41 };

/** The files lie beside the site's first page, wherever that is. */
export const readZones = ({ file }: Template): Promise<Item[]> =>
  send({ url: `${import.meta.env.BASE_URL}app/common/programming/${file}.json`, as: 'json' });
