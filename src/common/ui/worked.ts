import { told } from './told';

/** Where it didn't, the user has heard so. */
export async function worked(failed: string, work: Promise<unknown>): Promise<boolean> {
  try {
    await told(failed, work);
    return true;
  } catch {
    return false;
  }
}
