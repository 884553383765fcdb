/*
 * Stores logos in a test cloud and reads them back, then checks which uploads the cloud refuses.
 * Requests of `LogoService` reach that cloud because its `fetch` takes the place of
 * `transport.send`, and the first test also signs `transport` in. The other tests post through the
 * clients that `as` returns, with a path written by hand, because `LogoType` would not let a wrong
 * type through the service.
 */
import { transport } from '@/common/api/http';
import { expect, test } from 'vitest';
import { testCloud } from '../../../cloud/core/testing';
import { LogoService } from './dealer-logo-service';

const { fetch, as } = testCloud();
transport.send = fetch;
const PNG = new Uint8Array([0x89, 0x50, 0x4e, 0x47, 13, 10, 26, 10]);
const file = (content: BlobPart, type = 'image/png') => new File([content], 'logo.png', { type });

test('a dealer stores a logo of each type, and finds it by its address', async () => {
  transport.auth_token = (await as('admin@example.com')).user.authentication_token;
  await expect(LogoService.getLogo(741, 'company_store', 240, 100)).rejects.toMatchObject({ status: 404 });
  for (const [type, name] of [
    ['company_store', '741_240x100.png'],
    ['dark_type', '741_240x100_d.png'],
  ] as const) {
    await LogoService.createLogos(741, type, file(PNG));
    const address = await LogoService.getLogo(741, type, 240, 100);
    // "dark_type" adds "_d" after the size, while "company_store" has no entry in `SUFFIXES` and
    // so ends with the size.
    expect(address).toMatch(new RegExp(`/Uploads/dealer_logos/741/${type}/${name}\\?refresh=\\d+$`));
    const stored = await fetch(new Request(new URL(address, 'http://cloud.test')));
    expect(new Uint8Array(await stored.arrayBuffer())).toEqual(PNG);
  }
});

// The first four rows are refused as invalid input. The third has the default type "image/png", so
// its content has to give it away. The last row is valid in itself and differs in the dealer,
// hence 404.
test.each<[string, string, string, File, number]>([
  ['a path in place of a type', '741', '../../news', file(PNG), 422],
  ['a path in place of a dealer', '../741', 'dark_type', file(PNG), 422],
  ['a page that calls itself a picture', '741', 'dark_type', file('<svg onload="alert(1)">'), 422],
  ['a drawing that runs scripts', '741', 'dark_type', file('<svg/>', 'image/svg+xml'), 422],
  ["another dealer's", '742', 'dark_type', file(PNG), 404],
])('no logo: %s', async (_, dealer, type, logo, status) => {
  const body = new FormData();
  body.append('file', logo);
  const admin = await as('admin@example.com');
  const path = `imageApiUrl/api/v1/DealerLogo/CreateDealerLogos?dealer_id=${dealer}&logo_type=${type}`;
  expect(await admin('POST', path, body)).toMatchObject({ status });
});

test('a technician changes no logo', async () => {
  const body = new FormData();
  body.append('file', file(PNG));
  const tech = await as('tech@example.com');
  const path = 'imageApiUrl/api/v1/DealerLogo/CreateDealerLogos?dealer_id=741&logo_type=dark_type';
  expect(await tech('POST', path, body)).toMatchObject({ status: 403 });
});
