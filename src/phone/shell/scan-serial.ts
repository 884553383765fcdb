import { scanBarcode } from '@/common/device/device';
import { alerts } from '@/common/ui/alerts';

const error = (text: string, json?: unknown) => void alerts.push({ type: 'error', text, json });

/** Scans the serial number on a label. Undefined if the user cancels, or if the scan fails, which is shown. */
export async function scanSerial(): Promise<string | undefined> {
  try {
    const { invalidBarcode, result } = await scanBarcode();
    if (invalidBarcode) error('Invalid barcode scanned.');
    return result;
  } catch (failure) {
    error('Error scanning barcode.', failure);
    return undefined;
  }
}
