import type { Integration } from '@/common/api/vendors';
import { Table } from '../../core/world';

/** The dealers' links to outside business software. */
export const integrations = () =>
  new Table<Integration, 'Id'>(121_001, [{ Id: 121_001, ServiceType: 'Sedona', DealerId: 381, Active: true }], 'Id');
