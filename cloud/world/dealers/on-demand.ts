import type { DealerCharge } from '@/common/api/billing';
import type { PanelOnDemand } from '@/common/api/store';
import { Table } from '../../core/world';

/** At which prices dealers offer monitoring on demand. */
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

/** The panels that may be monitored on demand. One uses a price that is no longer offered. */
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
