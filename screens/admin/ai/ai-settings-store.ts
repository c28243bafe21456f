import { inject, Injectable, signal } from '@angular/core';
import { type AiReaderStatus, DEFAULT_ZIDA_MODEL } from '#common/purchases/ai-bill';
import { AccessService } from '#screens/shared/access/access-service';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';

const NO_DESKTOP = 'AI desktop integration is unavailable. Restart Ormida after updating it.';
const NOT_CLEARED = 'OpenAI API key could not be cleared.';

/** The key of the AI service. The core keeps it, and answers only its masked form. */
@Injectable()
export class AiSettingsStore {
  readonly canWrite = inject(AccessService).canChangeSettings;
  readonly feedback = new Feedback();
  readonly saving = new Busy();
  readonly status = signal<AiReaderStatus>({
    hasKey: false,
    configured: false,
    maskedKey: '',
    model: DEFAULT_ZIDA_MODEL,
  });
  readonly keyInput = signal('');

  async refresh(): Promise<void> {
    const api = desktopBridge()?.aiPurchase;
    if (api) {
      await this.feedback.attempt('Unable to load AI settings.', async () => this.status.set(await api.getStatus()));
    }
  }

  async save(): Promise<void> {
    const key = this.keyInput().trim();
    if (!key || !this.canWrite()) {
      return;
    }
    await this.saving.run(() =>
      this.feedback.attempt('OpenAI API key could not be saved.', async () => {
        this.status.set(await requireGroup('aiPurchase', NO_DESKTOP).saveApiKey(key));
        this.keyInput.set('');
        this.feedback.succeed('OpenAI API key saved securely.');
      }),
    );
  }

  async clear(): Promise<void> {
    await this.saving.run(() =>
      this.feedback.attempt(NOT_CLEARED, async () => {
        this.status.set(await requireGroup('aiPurchase', NO_DESKTOP).clearApiKey());
        // The core answers a key that it could not delete with the status, not with a failure.
        if (this.status().configured) {
          this.feedback.refuse(NOT_CLEARED);
        } else {
          this.feedback.succeed('OpenAI API key cleared.');
        }
      }),
    );
  }
}
