import { installationModeFromLocal, type ShopInfrastructureConfig } from '#common/network/configuration';
import type { BillCreationRequest, DeliveryRequest, PaymentRequest } from '#common/sales/bill-requests';
import type { CreditReservationRequest, ExchangeConfirmationRequest } from '#common/sales/exchange';
import { LocalEventBus, type LocalEventListener } from '#core/local-hub/local-event-bus';
import type { LocalHubClient } from '#core/local-hub/local-hub-client';
import {
  type ActionOf,
  type AnswerOf,
  type BodyOf,
  findAction,
  type RouteArea,
  routePath,
} from '#core/local-hub/routes/route-table';
import { isSalesEvent, publishSalesEvent } from '#core/local-hub/sales-events';

type DataDomain = 'masters' | 'suppliers' | 'purchases' | 'employees' | 'expenses' | 'inventory' | 'barcode';

/** Sends each business operation to the shop's working database: this computer's own, or the Main / Host's. */
export abstract class ShopRouter {
  /** Lives as long as the process, so subscriptions survive a change of mode. */
  protected readonly events = new LocalEventBus();

  /** Fails while no mode runs or one is being applied. */
  protected abstract requireActive(): { config: ShopInfrastructureConfig; client: LocalHubClient | null };

  readonly posRoute = this.routeOf('pos');
  readonly productRoute = this.routeOf('products');
  readonly shopProfileRoute = this.routeOf('shop-profile');
  private readonly salesRoute = this.routeOf('sales');

  /** Where the operation runs on this computer, `localBody` checks the request and answers the body to use. */
  dataRoute<Domain extends DataDomain, Action extends ActionOf<Domain>>(
    domain: Domain,
    action: Action,
    body: BodyOf<Domain, Action>,
    localBody?: () => BodyOf<Domain, Action>,
  ): Promise<AnswerOf<Domain, Action>> {
    return this.route(domain, action, body, localBody);
  }

  createSalesBill(bill: BillCreationRequest) {
    return this.salesRoute('create-bill', bill);
  }

  paymentQueue(search = '') {
    return this.salesRoute('payment-queue', { search });
  }

  deliveryQueue(search = '') {
    return this.salesRoute('delivery-queue', { search });
  }

  getSale(saleId: string) {
    return this.salesRoute('get-sale', { saleId });
  }

  recordSalesPayment(payment: PaymentRequest) {
    return this.salesRoute('record-payment', payment);
  }

  completeSalesDelivery(delivery: DeliveryRequest) {
    return this.salesRoute('complete-delivery', delivery);
  }

  cancelSale(saleId: string, userId: string | null = null) {
    return this.salesRoute('cancel-sale', { saleId, userId });
  }

  lookupExchangeSale(value: string) {
    return this.salesRoute('lookup-exchange-sale', { value });
  }

  confirmExchange(exchange: ExchangeConfirmationRequest) {
    return this.salesRoute('confirm-exchange', exchange);
  }

  getExchangeReceipt(exchangeId: string) {
    return this.salesRoute('get-exchange-receipt', { exchangeId });
  }

  lookupExchangeCredit(creditNumber: string) {
    return this.salesRoute('lookup-exchange-credit', { creditNumber });
  }

  reserveExchangeCredit(reservation: CreditReservationRequest) {
    return this.salesRoute('reserve-exchange-credit', reservation);
  }

  releaseExchangeCredit(reservationToken: string, userId: string | null = null) {
    return this.salesRoute('release-exchange-credit', { reservationToken, userId });
  }

  subscribeSalesEvents(listener: LocalEventListener): () => void {
    return this.events.subscribe((event) => {
      if (isSalesEvent(event)) {
        listener(event);
      }
    });
  }

  private routeOf<Area extends RouteArea>(area: Area) {
    return <Action extends ActionOf<Area>>(action: Action, body: BodyOf<Area, Action>) =>
      this.route(area, action, body);
  }

  private async route<Area extends RouteArea, Action extends ActionOf<Area>>(
    area: Area,
    name: Action,
    body: BodyOf<Area, Action>,
    localBody = () => body,
  ): Promise<AnswerOf<Area, Action>> {
    const { config, client } = this.requireActive();
    if (installationModeFromLocal(config) === 'ADDITIONAL') {
      if (!client) {
        throw new Error(area === 'sales' ? 'Local Hub is unavailable.' : 'Main / Host System is unavailable.');
      }
      return client.post(area, name, body);
    }

    const action = findAction(routePath(area, name));
    if (!action) {
      throw new Error(`Unknown operation: ${area} ${name}`);
    }
    const result = await Reflect.apply(action.run, undefined, [localBody()]);
    if (action.event) {
      const { shopId, deviceId } = config;
      publishSalesEvent(this.events, action.event, result, { shopId, deviceId, routed: false });
    }
    return result;
  }
}
