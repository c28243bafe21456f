import { computed, Injectable, signal } from '@angular/core';
import type { ShopProfile, ShopProfileInput } from '#common/shop-profile';
import { LoadingClient } from '../clients/group-client';
import { readOnceConnected } from '../state/once-connected';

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

  constructor() {
    super();
    readOnceConnected(
      () => !this.initialized(),
      () => this.initialize().catch(() => undefined),
    );
  }

  async initialize(): Promise<ShopProfile | null> {
    return this.initialized() ? this.profile() : this.load();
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
}
