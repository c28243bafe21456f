/*
 * Reads and saves the installation mode of this computer. load() skips the choice when a mode is
 * already stored; otherwise choose() sets the mode and save() sends it with the connection
 * details. Before SINGLE or HOST is saved, mayKeepTheData() may ask whether this computer is
 * really to keep the shop's data, and a refusal ends the save without storing anything.
 */
import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { DEFAULT_HUB_PORT, type InstallationMode } from '#common/network/configuration';
import { desktopBridge, okData, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { SignInService } from './sign-in-service';

const NO_DESKTOP = 'Desktop installation service is unavailable.';
const SAVE_FAILED = 'Unable to save installation mode.';
const PRODUCT_NAME = 'Ormida ERP';
const SECOND_KEEPER =
  'Only one computer keeps the shop’s data. Unless this one is to take over from it, choose Additional System: bills ' +
  'made on both will clash and be lost, and whatever was tried out on this computer will enter the shop’s books and ' +
  'logins. Is this the computer that is to keep the shop’s data?';
const QUESTION_BOX = { heading: 'Installation mode', rejectLabel: 'Choose again', danger: true };

/** How this computer takes part in the shop. The core checks the address, the port and the key. */
@Injectable()
export class InstallationModeStore {
  private readonly router = inject(Router);
  private readonly signIn = inject(SignInService);
  private readonly boxes = inject(MessageBoxes);
  private readonly saving = new Busy();

  readonly selected = signal<InstallationMode | null>(null);
  readonly hubHost = signal('');
  readonly hubPort = signal<number | null>(DEFAULT_HUB_PORT);
  readonly connectionKey = signal('');
  readonly shopName = signal(PRODUCT_NAME);
  readonly feedback = new Feedback();
  readonly busy = this.saving.active;

  async load(): Promise<void> {
    await this.feedback.attempt('Unable to load installation settings.', async () => {
      const activation = requireGroup('activation', NO_DESKTOP);
      const [identity, savedMode] = await Promise.all([
        activation.getInstallationIdentity(),
        activation.getInstallationMode(),
      ]);
      // An empty name also falls back to the product's name, which ?? would let through.
      this.shopName.set(identity?.shopName || PRODUCT_NAME);
      if (savedMode) {
        await this.router.navigateByUrl('/dashboard');
      }
    });
  }

  choose(mode: InstallationMode): void {
    // The mode stays fixed while a save runs, its question included.
    if (!this.busy()) {
      this.selected.set(mode);
      this.feedback.clear();
    }
  }

  async save(): Promise<void> {
    const mode = this.selected();
    if (!mode) {
      return;
    }
    // Copied before the question is asked, so later typing does not alter what is sent. The
    // details go along with every mode, and an emptied port is left out as undefined.
    const connection = {
      hubHost: this.hubHost(),
      hubPort: this.hubPort() ?? undefined,
      connectionKey: this.connectionKey(),
    };
    await this.saving.run(() =>
      this.feedback.attempt(SAVE_FAILED, async () => {
        // ADDITIONAL never raises the question, since such a computer connects to the one that
        // keeps the data.
        if (mode !== 'ADDITIONAL' && !(await this.mayKeepTheData())) {
          return;
        }
        okData(await requireGroup('activation', NO_DESKTOP).saveInstallationMode({ mode, ...connection }), SAVE_FAILED);
        // Reached only after okData has accepted the answer; an error goes to the feedback and the
        // page stays.
        await this.router.navigateByUrl('/dashboard');
      }),
    );
  }

  /** A computer that has joined a shop is most often a further counter. */
  private async mayKeepTheData(): Promise<boolean> {
    // A shop created in this run has no other keeper yet, so its database is not even asked.
    const database = this.signIn.isNewShop ? undefined : await desktopBridge()?.database.getStatus();
    // True without a question unless the database reports syncsOffSite; then the user's answer
    // decides.
    return !database?.syncsOffSite || this.boxes.confirm(SECOND_KEEPER, QUESTION_BOX);
  }
}
