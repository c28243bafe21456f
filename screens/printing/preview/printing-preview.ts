import { Component, input, signal } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';

const ZOOM = { smallest: 40, natural: 100, largest: 200, step: 10 };

/** The frame around a preview: in the page, or behind a button that opens it in a dialog with zoom. */
@Component({
  selector: 'app-printing-preview',
  imports: [UI_KIT],
  templateUrl: './printing-preview.html',
  styleUrl: './printing-preview.css',
})
export class PrintingPreview {
  readonly label = input('Document preview');
  readonly popup = input(true);

  protected readonly visible = signal(false);
  protected readonly zoom = signal(ZOOM.natural);

  protected zoomIn(): void {
    this.zoom.update((zoom) => Math.min(ZOOM.largest, zoom + ZOOM.step));
  }

  protected zoomOut(): void {
    this.zoom.update((zoom) => Math.max(ZOOM.smallest, zoom - ZOOM.step));
  }

  protected fit(): void {
    this.zoom.set(ZOOM.natural);
  }
}
