/*
 * Holds what on-demand monitoring needs: the price tiers of dealer 741, the panel that uses one of
 * them, and a record of communication options for each dealer. The options are made when first
 * asked for. Their ids are computed from the dealer's id, so they can be found by either without a
 * search.
 */
import type { DealerCharge } from '@/common/api/billing';
import type { CommunicationOptions, PanelOnDemand } from '@/common/api/store';
import { Table, type World } from '../../core/world';

/** The dealers' prices for on-demand monitoring. */
export const onDemandCharges = () =>
  new Table<DealerCharge, 'Id'>(
    126_001,
    [9.95, 14.95, 19.95].map((Rate, place) => ({
      Id: 126_001 + place,
      DealerId: 741,
      Tier: place + 1,
      Rate,
      Enabled: place < 2,
    })),
    'Id',
  );

/** The panels with on-demand monitoring. One of them has a price that is no longer offered. */
export const panelsOnDemand = () =>
  new Table<Required<Omit<PanelOnDemand, 'DealerCharges'>>, 'Id'>(
    127_001,
    [
      {
        Id: 127_001,
        PanelId: 5013,
        DealerId: 741,
        DealerChargesId: 126_003,
        CanPOD: true,
        CustomerEmail: 'una@home.example.com',
        Settings: '{"fail_test_hours":24}',
      },
    ],
    'Id',
  );

const blankOptions = (DealerId: number): CommunicationOptions => ({
  Id: 128_000 + DealerId,
  DealerId,
  DealerEmail: null,
  alarms1: 'N',
  supv_trbl1: 'N',
  net_trbl: 'N',
  o_c_user1: 'N',
  test_timr1: 'N',
  CSDealerChargeId: null,
});

/**
 * Only 741 starts with options of its own. Its charge id refers to the first tier in
 * `onDemandCharges`.
 */
const communicationOptions = () =>
  new Map<number, CommunicationOptions>([
    [
      741,
      {
        ...blankOptions(741),
        DealerEmail: 'office@example.com',
        alarms1: 'Y',
        supv_trbl1: 'Y',
        net_trbl: 'Y',
        CSDealerChargeId: 126_001,
      },
    ],
  ]);

/** Every dealer has this record, even without on-demand monitoring. */
export function optionsOf(world: World, dealerId: number): CommunicationOptions {
  const all = world.of(communicationOptions);
  const found = all.get(dealerId) ?? blankOptions(dealerId);
  // Keeps a newly made blank record, so that later calls return the same object and changes to it
  // last.
  all.set(dealerId, found);
  return found;
}
/**
 * Undoes the offset in `blankOptions`: 128741, as a number or as text, leads to dealer 741.
 */
export const optionsById = (world: World, id: unknown): CommunicationOptions =>
  optionsOf(world, Number(id) - blankOptions(0).Id);
