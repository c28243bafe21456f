/*
 * Holds the editable copy of the shop profile and sends back what was changed in it. A load and a
 * successful save both end in fill(), which renews the stored profile, the form values, the
 * baseline for changes and the touched names together. save() decides whether sending is allowed,
 * and send() reads the profile again before it writes, so that the expected version is the present
 * one. Whatever is typed while a save runs is laid over the answer afterwards.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import type { ShopProfile, ShopProfileInput } from '#common/shop-profile';
import { AccessService } from '#screens/shared/access/access-service';
import { base64Of } from '#screens/shared/format/base64';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { Busy } from '#screens/shared/state/busy';
import { changesSince } from '#screens/shared/state/changes';
import { Feedback } from '#screens/shared/state/feedback';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { OpenedValues } from '#screens/shared/state/opened-values';
import { saveOverPresent } from '#screens/shared/state/record-conflict';
import {
  passesChecks,
  profileInput,
  profileValues,
  type ProfileValues,
  TEXT_FIELDS,
  type TextFieldName,
} from './profile-fields';

const LOGO_TYPES = ['image/png', 'image/jpeg'];
/**
 * 2 * 1024 * 1024 is 2,097,152 bytes, and a file of exactly that size is accepted.
 */
const MAX_LOGO_BYTES = 2 * 1024 * 1024;

@Injectable()
export class ProfileFormStore {
  private readonly access = inject(AccessService);
  private readonly shop = inject(ShopProfileStore);
  /**
   * Fields that were edited or left, each name once; a wrong field is not marked before it is in
   * here.
   */
  private readonly touched = signal<readonly string[]>([]);
  /** Undefined after a failed load: the form then holds defaults, and saving them would wipe the stored profile. */
  private saved: ShopProfile | null | undefined;
  /**
   * The baseline that changed() compares with. It has to be replaced whenever the form is filled.
   */
  private opened = new OpenedValues<ShopProfileInput>(profileInput(profileValues(null)));

  readonly feedback = new Feedback();
  readonly saving = new Busy();
  readonly loading = signal(true);
  readonly values = signal(profileValues(null));
  readonly changed = computed(() => this.opened.isChanged(profileInput(this.values())));
  readonly canWrite = computed(() => this.access.canFeature('screen.settings.shop', 'SETTINGS', true));

  /**
   * Names of the text fields whose present text does not pass, touched or not. This alone blocks a
   * save; isMarkedWrong() adds the touched names to decide what is shown.
   */
  private readonly failing = computed(() => {
    const values = new Map(Object.entries(this.values()));
    const fields = Object.entries(TEXT_FIELDS);
    return fields.filter(([name, field]) => !passesChecks(field, String(values.get(name)))).map(([name]) => name);
  });

  constructor() {
    readOnceConnected(
      () => this.saved === undefined && !this.loading() && !this.changed(),
      () => this.load(),
    );
  }

  async load(): Promise<void> {
    try {
      this.fill(await this.shop.load());
      this.feedback.clear();
    } catch (failure) {
      console.error('[Shop Profile] Load failed.', failure);
      this.feedback.fail(failure, 'Unable to load the shop profile.');
    } finally {
      // Cleared after a failure too; otherwise save() would return silently instead of saying that
      // the profile was not loaded.
      this.loading.set(false);
    }
  }

  change<Name extends keyof ProfileValues>(name: Name, value: ProfileValues[Name]): void {
    this.values.update((values) => ({ ...values, [name]: value }));
    this.touch(name);
  }

  touch(name: keyof ProfileValues): void {
    this.touched.update((names) => (names.includes(name) ? names : [...names, name]));
  }

  isMarkedWrong(name: TextFieldName): boolean {
    return this.touched().includes(name) && this.failing().includes(name);
  }

  async save(): Promise<void> {
    // These cases end without a message. The busy check also drops a second save while the first
    // one runs.
    if (this.loading() || this.saving.active() || !this.canWrite()) {
      return;
    }
    this.feedback.clear();
    if (this.saved === undefined) {
      this.feedback.refuse('The shop profile could not be loaded. Reopen this screen before saving.');
    } else if (this.failing().length > 0) {
      // Touches every text field, so that wrong ones the user never visited are marked as well.
      this.touched.set(Object.keys(TEXT_FIELDS));
      this.feedback.refuse('Please correct the highlighted fields before saving.');
    } else {
      await this.saving.run(() => this.send());
    }
  }

  reset(): void {
    this.feedback.clear();
    // After a failed load this fills in defaults and leaves saved undefined, so saving stays
    // refused.
    this.fill(this.saved);
  }

  async chooseLogo(file: File): Promise<void> {
    if (!LOGO_TYPES.includes(file.type)) {
      this.feedback.refuse('Use a PNG, JPG, or JPEG logo file.');
    } else if (file.size > MAX_LOGO_BYTES) {
      this.feedback.refuse('The logo must be 2 MB or smaller.');
    } else {
      await this.feedback.attempt('Unable to read the logo file.', async () => {
        this.change('logoPath', await dataUrlOf(file));
      });
    }
  }

  private async send(): Promise<void> {
    // The snapshot that is sent; later typing is measured against it.
    const sent = this.values();
    try {
      const saved = await saveOverPresent(async () => {
        // The changes are spread last, so an edited shop name wins over the one just read, and an
        // unedited one keeps the present name. With no stored profile the name comes from the form
        // and no version is expected.
        const { shopName = sent.shopName, version: expectedVersion } = (await this.shop.load()) ?? {};
        return this.shop.save({ shopName, expectedVersion, ...this.opened.takeChanges(profileInput(sent)) });
      });
      // If the city is being saved and a phone number is typed meanwhile, fill() would drop the
      // number; it is put back and counts as an unsaved change.
      const typedMeanwhile = changesSince(sent, this.values());
      this.fill(saved);
      this.values.update((values) => ({ ...values, ...typedMeanwhile }));
      this.feedback.succeed('Shop profile saved successfully.');
    } catch (failure) {
      console.error('[Shop Profile] Save failed.', failure);
      this.feedback.fail(failure, 'Unable to save the shop profile.');
      // What a reset goes back to: the save may be stored although its answer was lost.
      this.saved = await this.shop.load().catch(() => this.saved);
    }
  }

  private fill(profile: ShopProfile | null | undefined): void {
    this.saved = profile;
    const values = profileValues(profile ?? null);
    this.values.set(values);
    // This is a plain field, not a signal: changed() is worked out anew only because values was
    // set in the same call.
    this.opened = new OpenedValues(profileInput(values));
    this.touched.set([]);
  }
}

async function dataUrlOf(file: File): Promise<string> {
  return `data:${file.type};base64,${await base64Of(file)}`;
}
