import type { Integration, IntegrationPart, IntegrationPreference } from '@/common/api/vendors';
import { Table } from '../../core/world';

const HARBROOK = 121_001;

/** The dealers' links to outside business software. */
export const integrations = () =>
  new Table<Integration, 'Id'>(HARBROOK, [{ Id: HARBROOK, ServiceType: 'Sedona', DealerId: 381, Active: true }], 'Id');

/** The only Sedona server that is known. Addresses that users type are never called. */
export const SEDONA = { url: 'https://sedona.example.com/api', token: btoa('sedona:demo-pass-1') };

/** The first settings of an integration. */
export const blankPreference = (IntegrationId: number): IntegrationPreference => ({
  IntegrationId,
  NotificationEmailAddress: '',
  SedonaApiUrl: '',
  SedonaApiAuthToken: '',
  TypeCode: '',
  TermCode: '',
  BranchCode: '',
  SystemCode: '',
});

/** By integration, with the real credentials. */
export const preferences = () =>
  new Map<number, IntegrationPreference>([
    [
      HARBROOK,
      {
        IntegrationId: HARBROOK,
        NotificationEmailAddress: 'admin@example.net',
        SedonaApiUrl: SEDONA.url,
        SedonaApiAuthToken: SEDONA.token,
        TypeCode: 'RES',
        TermCode: 'NET30',
        BranchCode: 'PDX',
        SystemCode: 'BURG',
      },
    ],
  ]);

/** By integration and part number. */
export const mappedParts = () => new Map<number, Map<string, IntegrationPart>>();
