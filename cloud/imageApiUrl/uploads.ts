import { notFound } from '../core/errors';
import { files } from '../core/files';
import { routeGroup } from '../access/service';
import { campaignPictures } from '../world/field-work/campaigns';
import { competitorUpgrades } from '../world/systems/competitor-upgrades';
import { systemPhotos } from '../world/systems/photos';

const service = routeGroup();

/** The sections that create pictures. They must exist before a picture is looked up. */
const PICTURED = [campaignPictures, competitorUpgrades, systemPhotos];

/** Pictures need no session, as pages show them without one. */
service.get('/Uploads/*', (call) => {
  const path = decodeURIComponent(call.req.path.replace('/cloud/imageApiUrl', ''));
  for (const section of PICTURED) call.var.world.of<unknown>(section);
  const file = call.var.world.of(files).get(path);
  if (!file) throw notFound();
  return call.body(file.content, 200, {
    'Content-Type': file.type,
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'",
    'X-Content-Type-Options': 'nosniff',
  });
});

export default service;
