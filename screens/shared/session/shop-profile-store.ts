import { computed, Injectable, signal } from '@angular/core';
import type { ShopProfile, ShopProfileInput } from '#common/shop-profile';
import { desktopBridge } from '../clients/desktop-bridge';
import { LoadingClient } from '../clients/group-client';

/** The shop's profile, read once and shared by every screen of the window. */
@Injectable({ providedIn: 'root' })
export class ShopProfileStore extends LoadingClient<'shopProfile'> {
  protected readonly group = 'shopProfile';
  protected readonly missingMessage = 'Shop Profile requires the Ormida desktop application.';

  /** Undefined until the core has answered once. */
  private readonly answer = signal<ShopProfile | null | undefined>(undefined);

  readonly profile = computed(() => this.answer() ?? null);
  readonly initialized = computed(() => this.answer() !== undefined);
  readonly hasProfile = computed(() => this.profile() !== null);
  readonly shopName = computed(() => this.profile()?.shopName ?? 'Set up shop');

  /** Where the Main / Host cannot be reached yet, the profile is read once it can. */
  async initialize(): Promise<ShopProfile | null> {
    if (this.initialized()) {
      return this.profile();
    }
    try {
      return await this.load();
    } catch (failure) {
      this.initializeOnceConnected();
      throw failure;
    }
  }

  async load(): Promise<ShopProfile | null> {
    const profile = await this.whileLoading((api) => api.get());
    this.answer.set(profile);
    return profile;
  }

  async save(input: ShopProfileInput): Promise<ShopProfile> {
    const profile = await this.whileLoading((api) => api.save(input));
    this.answer.set(profile);
    return profile;
  }

  private initializeOnceConnected(): void {
    const stop = desktopBridge()?.pos.onSalesEvent(({ eventType }) => {
      if (eventType === 'HUB_RECONNECTED') {
        stop?.();
        this.initialize().catch(() => undefined);
      }
    });
  }
}
