/*
 * Stores and deletes the referral photo of a dealer, at a path that follows from the dealer's id.
 */
import { files, pictureOf } from '../core/files';
import { type Call, routeGroup } from '../access/service';
import { referralPhoto } from '../world/dealers/referrals';

const service = routeGroup();
const PATH = '/api/v1/ReferralProgramImages/Dealers/:dealer';

const photoOf = (call: Call) =>
  referralPhoto(call.var.caller.must('canEditDealerSettings').dealer(call.req.param('dealer')).id);

service.post(PATH, async (call) => {
  // The right is checked before the upload is read, so a refused caller stores nothing.
  const path = photoOf(call);
  call.var.world.of(files).put(path, await pictureOf(call, 'file'));
  return call.json({}, 201);
});
service.delete(PATH, (call) => {
  call.var.world.of(files).delete(photoOf(call));
  return call.json({});
});

export default service;
