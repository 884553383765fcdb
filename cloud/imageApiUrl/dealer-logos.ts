import { routeGroup } from '../access/service';
import type { Right } from '../access/rights';
import { refuse } from '../core/errors';
import { addressOf, files, pictureOf } from '../core/files';
import { type LogoType, putLogo } from '../world/dealers/logos';

const service = routeGroup();

/** Each logo belongs to some settings. Who may edit these may change the logo. */
const OF_DEALER: readonly Right[] = ['canViewDealerSettings', 'canEditDealerSettings'];
const RIGHTS: Readonly<Record<LogoType, readonly Right[]>> = {
  light_type: OF_DEALER,
  dark_type: OF_DEALER,
  company_store: ['canEditDealerStore'],
  pellora: ['canEditSalesApp'],
};

const isType = (text: string): text is LogoType => Object.hasOwn(RIGHTS, text);

/** The first bytes of each type of file. The type that was sent can't be trusted. */
const BEGINNINGS = {
  'image/png': /^\x89PNG/,
  'image/jpeg': /^\xff\xd8\xff/,
  'image/gif': /^GIF8/,
  'image/webp': /^RIFF.{4}WEBP/s,
};

function kindOf(content: string | Uint8Array): string {
  const start = typeof content === 'string' ? content : String.fromCharCode(...content.subarray(0, 12));
  const kind = Object.entries(BEGINNINGS).find(([, beginning]) => beginning.test(start))?.[0];
  if (!kind) throw refuse(422, { file: ['is no picture'] });
  return kind;
}

service.post('/api/v1/DealerLogo/CreateDealerLogos', async (call) => {
  const { dealer_id = '', logo_type = '' } = call.req.query();
  if (!/^\d+$/.test(dealer_id)) throw refuse(422, { dealer_id: ['is no number'] });
  if (!isType(logo_type)) throw refuse(422, { logo_type: ['is unknown'] });
  for (const right of RIGHTS[logo_type]) call.var.caller.must(right, dealer_id);
  const dealer = call.var.caller.dealer(dealer_id);
  const { content } = await pictureOf(call, 'file');
  const logo = { type: kindOf(content), content };
  const path = putLogo(call.var.world.of(files), dealer.id, logo_type, () => logo);
  // Menus and mails show the first logo, and that for light backgrounds as soon as there is one.
  if (logo_type === 'light_type' || (logo_type === 'dark_type' && !dealer.website_logo))
    dealer.website_logo = addressOf(path);
  return call.json({}, 201);
});

export default service;
