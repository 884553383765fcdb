import { HOUR } from '@/common/lib/time-spans';
import { createOnce } from '@/common/api/create-once';
import { IpCheckerAPI, IpWhitelistAPI } from '@/common/api/roles';
import { hasStatus, send } from '@/common/api/http';
import type { AllowedAddress } from '@/common/api/roles';
import { PROPS } from '@/common/config/props';
import { log } from '@/common/lib/log';
import { reactive } from 'vue';

type Id = number | string;

/** An entry on the screen. A new one is not in the cloud's list yet. */
export interface AddressEntry extends AllowedAddress {
  isNew?: boolean;
}

/** The device's public network address, as it was last found out. */
export const localIP = reactive({
  ip: undefined as string | undefined,
  /** The time after which the address is looked up again. */
  expirationTime: 0,
  /** The result of the last check. */
  valid: undefined as boolean | undefined,
});

export const IpResolverService = {
  /** Asks an outside service for the device's public address. */
  async getIP(): Promise<string> {
    const body = new FormData();
    body.append('key', PROPS.ipapiKey);
    const { ip } = await send<{ ip?: string }>({
      method: 'POST',
      url: `${PROPS.ipResolverUrl}?${Date.now()}`, // avoids caches
      query: { key: PROPS.ipapiKey },
      body,
    });
    if (!ip) throw new Error('The public address is not known');
    return ip;
  },
};

/** Whether the device's address is in the dealer's list. */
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

/**
 * Like `validateDealerWhitelistIp`, for the check before every screen: looks up the address only once an hour. Without
 * an answer it rejects with the failure, so the caller can tell this from a refusal.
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
