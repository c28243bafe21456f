import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { SIGN_OUT } from '#screens/shared/access/guards';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { Icon } from '#screens/shared/ui/icon';
import { IconButton } from '#screens/shared/ui/icon-button';

@Component({
  selector: 'app-topbar',
  imports: [Icon, IconButton],
  templateUrl: './topbar.html',
  styleUrl: './topbar.css',
  host: { role: 'banner' },
})
export class Topbar {
  private readonly access = inject(AccessService);
  private readonly router = inject(Router);

  protected readonly session = inject(EmployeeSessionStore);
  protected readonly layout = inject(LayoutPreferenceService);
  protected readonly shop = inject(ShopProfileStore);
  protected readonly userMenuOpen = signal(false);
  protected readonly userName = computed(
    () => this.session.session()?.name ?? this.access.activeUser()?.name ?? 'User',
  );
  protected readonly roleName = computed(
    () => this.access.activeRole()?.name ?? this.session.session()?.roleCode ?? 'Employee',
  );

  protected toggleUserMenu(): void {
    this.userMenuOpen.update((open) => !open);
  }

  protected lock(): void {
    this.userMenuOpen.set(false);
    this.session.lock();
  }

  protected logout(): void {
    this.userMenuOpen.set(false);
    void this.router.navigateByUrl('/login', { info: SIGN_OUT });
  }

  protected openShopProfile(): void {
    void this.router.navigateByUrl('/settings/shop-profile');
  }

  protected openCommandPalette(): void {
    console.info('[Ormida] Command palette will be added later.');
  }
}
