import type { ReceiverConfiguration } from '@/common/api/dealers';

/** A receiver that was never saved has no id. */
type Configuration = { [Field in keyof ReceiverConfiguration]: ReceiverConfiguration[Field] | null };

/** A receiver for the events of systems that were sold in a store. */
export class Receiver implements Configuration {
  id: number | null = null;
  dealer_id: number | null = null;
  /** 1 or 2. */
  number = 0;
  alarm = false;
  supervisory_trouble = false;
  open_close = false;
  test_report = false;
  communication_trouble = false;
  test_days = 0;
  primary_ip = '0.0.0.0';
  primary_port = 0;
  secondary_ip: string | null = null;
  secondary_port: number | null = null;

  constructor(receiver?: Partial<Configuration> | null, dealerId: number | null = null) {
    this.dealer_id = dealerId;
    this.extendMe(receiver);
  }

  extendMe(receiver?: Partial<Configuration> | null): void {
    Object.assign(this, receiver);
  }

  /** Resets everything but id, number and dealer. */
  reset(): void {
    const { id, number, dealer_id } = this;
    this.extendMe(new Receiver({ id, number }, dealer_id));
  }
}
