/*
 * Lists, adds and deletes the photos of a system, and stores the competitor photo of an upgrade.
 * The photo routes first go through `folderOf`, which checks the right and returns the folder and
 * the file store they work on. New photos get random names, so a deletion by name has to search
 * the folder for the stored path.
 */
import { refuse } from '../core/errors';
import { type Files, files, inSize, pictureOf } from '../core/files';
import { type Call, routeGroup } from '../access/service';
import { competitorUpgrades, upgradePhoto } from '../world/systems/competitor-upgrades';
import { systemPhotos } from '../world/systems/photos';

const service = routeGroup();
const PATH = '/api/v1/ControlSystems/:system';

function folderOf(call: Call, right: 'canViewSystemNotesImages' | 'canEditSystemNotesImages') {
  const { id } = call.var.caller.must(right).system(call.req.param('system'));
  // Called only for its effect: the section creates its pictures when it is first asked for, and
  // they must be there before the folder is listed or changed.
  call.var.world.of(systemPhotos);
  return { folder: `/Uploads/ControlSystems/${id}`, kept: call.var.world.of(files) };
}

service.get(PATH, (call) => {
  const { folder, kept } = folderOf(call, 'canViewSystemNotesImages');
  return call.json(kept.list(folder).map((path) => inSize(path, call.req.query('ImageSize'))));
});
service.post(PATH, async (call) => {
  const { folder, kept } = folderOf(call, 'canEditSystemNotesImages');
  const path = kept.put(`${folder}/${crypto.randomUUID()}.jpg`, await pictureOf(call));
  return call.text(path, 201);
});
service.delete(`${PATH}/All`, (call) => {
  const { folder, kept } = folderOf(call, 'canEditSystemNotesImages');
  for (const path of kept.list(folder)) kept.delete(path);
  return call.json({});
});

/** Finds a photo by its file name in this folder, whatever the size in the name. */
const pathOf = (kept: Files, folder: string, name: string) =>
  kept.list(folder).find((path) => {
    // For `/Uploads/ControlSystems/7/ab.jpg` the base is `ab`, so the names `ab.jpg` and
    // `ab_200.jpg` match, but `abc.jpg` does not.
    const base = path.slice(folder.length + 1).replace('.jpg', '');
    return name === `${base}.jpg` || (name.startsWith(`${base}_`) && name.endsWith('.jpg'));
  });
service.delete(PATH, (call) => {
  const { folder, kept } = folderOf(call, 'canEditSystemNotesImages');
  // A missing name becomes an empty text, which matches no photo and so ends in the 404.
  const path = pathOf(kept, folder, call.req.query('FileName') ?? '');
  if (!path) throw refuse(404, 'There is no such photo.');
  kept.delete(path);
  return call.json({});
});

service.post('/api/v1/CompetitorUpgrades/Dealer/:dealer/ControlSystem/:system', async (call) => {
  const { dealer, system } = call.req.param();
  const { id } = call.var.caller.must('canEditSystems').systemOfDealer(system, dealer);
  call.var.world.of(competitorUpgrades); // creates the first photos now, as they would replace this one later
  return call.text(call.var.world.of(files).put(upgradePhoto(id), await pictureOf(call, 'Competitor')), 201);
});

export default service;
