import { computed, DOCUMENT, inject, Injectable, signal } from '@angular/core';
import { localStore } from '../state/window-storage';

export type LayoutMode = 'STANDARD' | 'WORKSPACE' | 'FOCUS';

const COLLAPSED_KEY = 'ormida.sidebar.collapsed';
const THEME_KEY = 'ormida.theme';
/** Up to this width the sidebar is a drawer; the shell's styles switch at the same width. */
const COMPACT_WIDTH = 960;

/** How the shell frames the screens of this window. */
@Injectable({ providedIn: 'root' })
export class LayoutPreferenceService {
  private readonly body = inject(DOCUMENT).body;
  private readonly collapsed = signal(Boolean(localStore.readJson(COLLAPSED_KEY)));
  private readonly drawerOpen = signal(false);
  private readonly mode = signal<LayoutMode>('STANDARD');
  private readonly dark = signal(localStore.read(THEME_KEY) === 'dark');

  readonly sidebarCollapsed = this.collapsed.asReadonly();
  readonly sidebarExpanded = computed(() => !this.collapsed());
  readonly mobileSidebarVisible = this.drawerOpen.asReadonly();
  readonly layoutMode = this.mode.asReadonly();
  readonly darkMode = this.dark.asReadonly();

  constructor() {
    this.applyTheme();
  }

  toggleSidebar(): void {
    if (window.innerWidth <= COMPACT_WIDTH) {
      this.drawerOpen.update((open) => !open);
      return;
    }
    this.collapsed.update((collapsed) => !collapsed);
    localStore.writeJson(COLLAPSED_KEY, this.collapsed());
  }

  closeMobileSidebar(): void {
    this.drawerOpen.set(false);
  }

  /** The mode stays until another screen sets it. */
  setLayoutMode(mode: LayoutMode): void {
    this.mode.set(mode);
  }

  toggleTheme(): void {
    this.dark.update((dark) => !dark);
    localStore.write(THEME_KEY, this.dark() ? 'dark' : 'light');
    this.applyTheme();
  }

  private applyTheme(): void {
    this.body.classList.toggle('om-theme-dark', this.dark());
    this.body.classList.toggle('om-theme-light', !this.dark());
  }
}
