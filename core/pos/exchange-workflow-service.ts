import { trimmedText } from '#common/plain-values';
import type {
  CreditReservationRequest,
  ExchangeConfirmationRequest,
  ExchangeCreditDetails,
  ExchangeResult,
  ExchangeSaleLookup,
} from '#common/sales/exchange';
import { singleInstance } from '#core/platform/single-instance';
import { creditDetails, requireCredit } from './exchanges/credit-lookup.ts';
import { releaseCredit, reserveCredit } from './exchanges/credit-reservation.ts';
import { confirmExchange } from './exchanges/exchange-confirmation.ts';
import { lookupSale } from './exchanges/exchange-sale-lookup.ts';

/** Takes sold goods back, and keeps the store credit that the customer gets for them. */
export class ExchangeWorkflowService {
  static getInstance(): ExchangeWorkflowService {
    return singleInstance(ExchangeWorkflowService);
  }

  /** Answers what can be returned from one bill, or the bills to choose from when several hold the barcode. */
  lookupSale(value: string): ExchangeSaleLookup {
    return lookupSale(trimmedText(value));
  }

  confirm(request: ExchangeConfirmationRequest): ExchangeResult {
    return confirmExchange(request);
  }

  lookupCredit(key: string): ExchangeCreditDetails {
    return creditDetails(requireCredit(trimmedText(key)));
  }

  reserveCredit(request: CreditReservationRequest | undefined): ExchangeCreditDetails {
    return reserveCredit(request);
  }

  releaseCredit(reservationToken: string, userId: string | null = null): void {
    releaseCredit(reservationToken, userId);
  }
}
