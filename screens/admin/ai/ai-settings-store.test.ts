import { openWindow } from '#tests/support/screens';
import { expect, test, vi } from 'vitest';
import { useShop } from '#tests/support/shop';
import { AiSettingsStore } from './ai-settings-store';

const shop = useShop();

test('a key is reported as cleared only when it is gone', async () => {
  const { aiPurchase } = shop.bridge;
  const clearApiKey = vi.fn(aiPurchase.clearApiKey).mockImplementationOnce(aiPurchase.getStatus);
  const store = openWindow({ ...shop.bridge, aiPurchase: { ...aiPurchase, clearApiKey } }, [AiSettingsStore]).get(
    AiSettingsStore,
  );
  store.keyInput.set('  sk-test-0123456789abcd ');
  await store.save();
  expect([store.keyInput(), store.status().maskedKey]).toEqual(['', 'sk-test…abcd']);

  await store.clear();
  expect([store.feedback.error(), store.feedback.success()]).toEqual(['OpenAI API key could not be cleared.', '']);
  await store.clear();
  expect([store.status().configured, store.feedback.success()]).toEqual([false, 'OpenAI API key cleared.']);
});
