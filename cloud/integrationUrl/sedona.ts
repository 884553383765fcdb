/*
 * Answers as Sedona would, from fixed lists and without a network call. Every route passes an
 * address and a token to `signIn`, which compares them with the expected ones. The version route
 * takes them from the query, the list routes from the stored preferences of an integration.
 */
import { type Call, routeGroup } from '../access/service';
import { refuse } from '../core/errors';
import { preferences, SEDONA } from '../world/dealers/integrations';
import { linkOfPlaceholder, linkOf } from './links';

const service = routeGroup();
const PATH = '/api/v1/Sedona';

const PARTS = Array.from({ length: 300 }, (_, place) => `SED-${String(place + 1).padStart(3, '0')}`);
const LISTS: Readonly<Record<string, object[]>> = {
  customertypes: ['RES', 'COM'].map((TypeCode) => ({ TypeCode })),
  terms: ['NET30', 'COD'].map((TermCode) => ({ TermCode })),
  branches: ['PDX', 'SLM'].map((BranchCode) => ({ BranchCode })),
  systemtypes: ['BURG', 'FIRE'].map((SystemCode) => ({ SystemCode })),
  parts: PARTS.map((PartCode) => ({ PartCode })),
};

function signIn(url: string | null | undefined, token: string | null | undefined): void {
  if (url?.trim().replace(/\/+$/, '') !== SEDONA.url) throw refuse(422, 'Sedona does not answer at this address.');
  if (token !== SEDONA.token) throw refuse(422, 'Sedona refused the sign-in.');
}

const storedFor = (call: Call, id: unknown) => call.var.world.of(preferences).get(linkOf(call, id).Id);

/** Tries credentials before they are saved. */
service.get(`${PATH}/version`, (call) => {
  const { url, sedonaAuthToken = '' } = call.req.query();
  call.var.caller.must('canViewIntegrations');
  const kept = linkOfPlaceholder(sedonaAuthToken);
  // `stored:121001` leads to the token stored for integration 121001, and `storedFor` first checks
  // that the caller may see it. If no token is found, `signIn` refuses.
  signIn(url, kept ? storedFor(call, kept)?.SedonaApiAuthToken : sedonaAuthToken);
  return call.json({ Version: '5.7' });
});

for (const [name, list] of Object.entries(LISTS))
  service.get(`${PATH}/${name}`, (call) => {
    const stored = storedFor(call, call.req.query('integrationId'));
    signIn(stored?.SedonaApiUrl, stored?.SedonaApiAuthToken);
    return call.json(list);
  });

export default service;
