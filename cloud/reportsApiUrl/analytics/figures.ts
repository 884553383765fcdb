/*
 * Answers the figures of one dealer, or of all together, through a single route. The name of the
 * list decides both which kind of figures is read and whose, and thereby which right is needed. An
 * unknown name ends in 404 before any right is checked.
 */
import { type Call, routeGroup } from '../../access/service';
import { notFound } from '../../core/errors';
import { readAddress } from '../../core/odata/address';
import { answerList } from '../../core/odata/answer';
import { figuresOf, type Kind } from '../../world/analytics/figures';

const service = routeGroup();

const KINDS = new Map<string, Kind>([
  ['AccountOverview', 'accounts'],
  ['Cellular', 'cellular'],
  ['Hearthview', 'features'],
  ['System', 'systems'],
]);

/** The dealer whose figures are wanted. Undefined for the sum of all dealers, whatever dealer the address names. */
function dealerOf({ var: { caller } }: Call, isTotal: boolean, key: unknown): number | undefined {
  if (isTotal) {
    caller.must('canViewVelsorStats');
    return undefined;
  }
  const { id } = caller.dealer(key);
  caller.must('canViewBusinessAnalytics', id);
  return id;
}

service.get('/api/v1/:dealer/:list{hv\\.GetBa.+}', (call) => {
  const { world } = call.var;
  const { key, member = '' } = readAddress(`${call.req.param('dealer')}/${call.req.param('list')}`);
  // The name matches as little as it can: hv.GetBaSystems gives System and s, hv.GetBaSystemTotals
  // gives System and Totals.
  const [, name, whose] = /^hv\.GetBa(\w+?)(s|Totals)$/.exec(member) ?? [];
  const kind = KINDS.get(name);
  if (!kind) throw notFound();
  const figures = figuresOf(world, kind, dealerOf(call, whose === 'Totals', key));
  return call.json(answerList(figures, { url: call.req.url, now: world.clock.now() }));
});

export default service;
