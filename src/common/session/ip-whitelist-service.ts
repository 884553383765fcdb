import { createOnce } from '@/common/api/create-once';
import { IpCheckerAPI, IpWhitelistAPI } from '@/common/api/roles';
import { hasStatus, send } from '@/common/api/http';
import type { AllowedAddress } from '@/common/api/roles';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { reactive } from 'vue';

type Id = number | string;

/** An entry on the screen; a new one is not in the list yet. */
export interface AddressEntry extends AllowedAddress {
  isNew?: boolean;
}

/** The public address that this device was last seen under. */
export const localIP = reactive({
  ip: undefined as string | undefined,
  /** When it counts as old. */
  expirationTime: 0,
  /** How the last check ended. */
  valid: undefined as boolean | undefined,
});

export const IpResolverService = {
  /** Asks an outside service, each time anew. */
  async getIP(): Promise<string> {
    const body = new FormData();
    body.append('key', PROPS.ipapiKey);
    const { ip } = await send<{ ip?: string }>({
      method: 'POST',
      url: `${PROPS.ipResolverUrl}?${Date.now()}`, // so that no cache answers
      query: { key: PROPS.ipapiKey },
      body,
    });
    if (!ip) throw new Error('The public address is not known');
    return ip;
  },
};

/** Whether the device's address is in that dealer's list. */
async function isListed(dealerId: Id): Promise<boolean> {
  const ip = localIP.ip ?? (await IpResolverService.getIP());
  return IpCheckerAPI.isIpValid({ id: btoa(`${ip}\\${dealerId}`) });
}

/** The addresses from which a dealer's people may use the site. */
export const IpWhitelistService = {
  getDealerIpWhitelist: (dealer_id: Id): Promise<AddressEntry[]> => IpWhitelistAPI.getWhitelist({ dealer_id }),
  async newDealerWhitelistIp(dealer_id: Id): Promise<AddressEntry> {
    const template = await IpWhitelistAPI.newWhitelistIp({ dealer_id });
    return { ...template, isNew: true, DealerId: Number(dealer_id) };
  },
  getDealerIpWhitelistIp: (dealer_id: Id, whitelist_ip_id: Id): Promise<AddressEntry> =>
    IpWhitelistAPI.getWhitelistIp({ dealer_id, id: whitelist_ip_id }),
  createDealerWhitelistIp: (entry: AddressEntry): Promise<AddressEntry> =>
    createOnce<AddressEntry, AddressEntry, AddressEntry>(entry, entry, {
      like: ['allowed address', entry.DealerId, entry.IpAddress],
      isOneOfMany: true,
      create: IpWhitelistAPI.createWhitelistIP,
      find: async ({ DealerId, IpAddress, Description }) =>
        (await IpWhitelistAPI.getWhitelist({ dealer_id: DealerId })).find(
          (one) => one.IpAddress === IpAddress && one.Description === Description,
        ),
      update: ({ Id }) => IpWhitelistAPI.updateWWhitelistIP({ ...entry, Id }),
    }),
  updateDealerWhitelistIp: (entry: AddressEntry) => IpWhitelistAPI.updateWWhitelistIP(entry),
  deleteDealerWhitelistIp: ({ DealerId, Id }: AddressEntry) =>
    IpWhitelistAPI.destroyWhitelistIP({ dealer_id: DealerId, id: Id }),

  /** Whether this device may be used for the dealer. Rejects with false if that can't be found out. */
  async validateDealerWhitelistIp(dealerId: Id): Promise<boolean> {
    try {
      return await isListed(dealerId);
    } catch (failure) {
      log.debug(failure);
      throw false;
    }
  },
};

const HOUR = 3_600_000;

/**
 * The same for the guard of every screen: the address is looked up once an hour. Without an answer it rejects with the
 * failure: nobody comes in, but nobody is refused either, only because the page is being left or the line is down.
 */
export async function isAddressAllowed(dealerId: Id): Promise<boolean> {
  localIP.valid = false;
  if (!localIP.ip || localIP.expirationTime <= Date.now()) {
    localIP.ip = undefined;
    localIP.ip = await IpResolverService.getIP();
    localIP.expirationTime = Date.now() + HOUR;
  }
  localIP.valid = await isListed(dealerId).catch((failure) => {
    if (hasStatus(failure, 403, 404)) return false;
    throw failure;
  });
  return localIP.valid;
}
