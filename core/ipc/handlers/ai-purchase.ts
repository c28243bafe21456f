/*
 * Passes the page's purchase-bill requests to the AI reader on this computer, without a route to
 * the Main / Host.
 */
import { AiPurchaseService } from '#core/ai-purchase/ai-purchase-service';
import { asText } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

/** The bill reader and its key stay on the computer that uses them. */
export function registerAiPurchaseIpcHandlers(): void {
  const reader = AiPurchaseService.getInstance();

  HandlerRegistry.getInstance().handleGroup('aiPurchase', {
    getStatus: () => reader.status(),
    saveApiKey: (value) => reader.saveApiKey(asText(value)),
    clearApiKey: () => reader.clearApiKey(),
    // A method and not an arrow function, because `this.longTexts` comes from the calling context.
    // Missing lists become empty ones and a missing model choice becomes 'AUTO'.
    extract(input) {
      return reader.extract(
        input?.files ?? [],
        input?.productNames ?? [],
        input?.colorNames ?? [],
        input?.sizeNames ?? [],
        input?.modelChoice ?? 'AUTO',
        this.longTexts,
      );
    },
  });
}
