import type { Id } from '@/common/api/odata';
import { PartsCatalogAPI } from '@/common/api/panels';
import { getRandomIntInclusive } from '@/common/lib/numbers';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz';
const letter = () => LETTERS[getRandomIntInclusive(0, LETTERS.length - 1)];

export const UserCodeService = {
  /** A user's code (`part_num`) and PIN (`model_num`), if the caller may see them. Never cached. */
  getPart: (panel_id: Id, userId: Id) =>
    PartsCatalogAPI.show({ rand: `${letter()}${letter()}-${panel_id}-${Number(userId)}` }),
};
