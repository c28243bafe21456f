import { Component, computed, inject } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { NzTooltipDirective } from 'ng-zorro-antd/tooltip';
import { AccessService } from '#screens/shared/access/access-service';
import { MODULE_ROUTES } from '#screens/shared/access/module-routes';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { Brand } from '#screens/shared/ui/brand';
import { Icon } from '#screens/shared/ui/icon';
import { NAVIGATION } from './navigation';

@Component({
  selector: 'app-sidebar',
  imports: [Brand, Icon, NzTooltipDirective, RouterLink, RouterLinkActive],
  templateUrl: './sidebar.html',
  styleUrl: './sidebar.css',
})
export class Sidebar {
  private readonly access = inject(AccessService);

  protected readonly layout = inject(LayoutPreferenceService);
  protected readonly shopName = inject(ShopProfileStore).shopName;
  protected readonly expanded = computed(() => this.layout.sidebarExpanded() || this.layout.mobileSidebarVisible());
  protected readonly navigationGroups = computed(() =>
    NAVIGATION.map(({ label, entries }) => ({
      label,
      entries: entries
        .filter(({ module }) => this.access.canModule(module))
        .map((entry) => ({
          ...entry,
          route: MODULE_ROUTES[entry.module],
          accessDisabled: this.access.moduleDisabled(entry.module),
        })),
    })).filter(({ entries }) => entries.length > 0),
  );

  constructor() {
    void this.access.load();
  }

  protected navigate(): void {
    this.layout.closeMobileSidebar();
  }
}
