import { OVERLAY_DEFAULT_CONFIG } from '@angular/cdk/overlay';
import { type ApplicationConfig, inject, Injectable, provideEnvironmentInitializer } from '@angular/core';
import { Title } from '@angular/platform-browser';
import {
  type ActivatedRouteSnapshot,
  BaseRouteReuseStrategy,
  provideRouter,
  RouteReuseStrategy,
  type RouterStateSnapshot,
  TitleStrategy,
  withHashLocation,
  withRouterConfig,
} from '@angular/router';
import { provideNzDateFnsAdapter } from 'ng-zorro-antd/core/time';
import { en_GB, provideNzI18n } from 'ng-zorro-antd/i18n';
import { appRoutes } from './app-routes';
import { listenToWindow } from './window-listeners';

@Injectable()
class WindowTitleStrategy extends TitleStrategy {
  private readonly title = inject(Title);

  override updateTitle(state: RouterStateSnapshot): void {
    const screenName = this.buildTitle(state);
    if (screenName) {
      this.title.setTitle(`${screenName} · Ormida ERP`);
    }
  }
}

/** A screen reads its parameters once, so the address of another record opens it anew. */
class ReopeningStrategy extends BaseRouteReuseStrategy {
  override shouldReuseRoute(next: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    return super.shouldReuseRoute(next, current) && JSON.stringify(next.params) === JSON.stringify(current.params);
  }
}

export const appConfig: ApplicationConfig = {
  providers: [
    provideEnvironmentInitializer(listenToWindow),
    // A refused "back" returns to its place in the history. Left one step behind, the next would leave the application.
    provideRouter(appRoutes, withHashLocation(), withRouterConfig({ canceledNavigationResolution: 'computed' })),
    { provide: TitleStrategy, useClass: WindowTitleStrategy },
    { provide: RouteReuseStrategy, useValue: new ReopeningStrategy() },
    // Pop-ups stay among the page's own layers, where the lock screen can cover them.
    { provide: OVERLAY_DEFAULT_CONFIG, useValue: { usePopover: false } },
    provideNzI18n(en_GB),
    provideNzDateFnsAdapter(),
  ],
};
