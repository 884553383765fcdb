/*
 * Serves a fixed guide to troubles in two steps: one route lists the kinds, and the other gives
 * the messages of the kind whose Id is asked for. Both read GUIDE, which is never changed.
 */
import type { Trouble, TroubleKind } from '@/common/api/dealers';
import { notFound } from '../core/errors';
import { routeGroup } from '../access/service';

const service = routeGroup();

type GuideEntry = readonly [title: string, cause: string, remedy: string];
/**
 * The Id of a trouble is first plus its place: TAMPER, at place 2 under WIRELESS, gets 111201 + 2
 * = 111203. An entry put in the middle therefore shifts the Ids after it, and more than 100
 * entries under DOOR ACCESS would run into those of WIRELESS.
 */
const GUIDE: readonly (TroubleKind & { readonly first: number; readonly troubles: readonly GuideEntry[] })[] = [
  {
    Id: 111001,
    Text: 'DOOR ACCESS',
    first: 111101,
    troubles: [
      ['INVALID CODE', 'The card or the code is not known to the panel.', 'Read the card anew and send the user code.'],
      ['INVALID TIME', 'The schedules of the profile are closed now.', 'Check the schedules of the user’s profile.'],
      ['ARMED AREA', 'The area behind the door is armed.', 'Disarm the area, or let the profile disarm it.'],
    ],
  },
  {
    Id: 111002,
    Text: 'WIRELESS',
    first: 111201,
    troubles: [
      [
        'LOW BATTERY < 2.5 V',
        'The battery of the transmitter is nearly empty.',
        'Put in a new battery of the same type.',
      ],
      ['MISSING', 'The transmitter has not been heard of in its time.', 'Bring it nearer, or add a receiver.'],
      ['TAMPER', 'The housing of the transmitter is open.', 'Close it until it clicks.'],
    ],
  },
];

service.get('/api/v1/troubleshootingmsgTypes', (call) =>
  call.json(GUIDE.map(({ Id, Text }): TroubleKind => ({ Id, Text }))),
);

service.get('/api/v1/troubleshootingmsgs/type/:kind', (call) => {
  // Compared as text, so a kind that is no number just finds nothing.
  const kind = GUIDE.find(({ Id }) => String(Id) === call.req.param('kind'));
  if (!kind) throw notFound();
  const troubles = kind.troubles.map(([Title, Cause, Remedy], place): Trouble => ({
    Id: kind.first + place,
    Title,
    Cause,
    Remedy,
  }));
  return call.json(troubles);
});

export default service;
