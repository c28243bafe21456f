/*
 * Derives from its inputs what the template draws: the printed fields, their sample values and a
 * row of label surfaces with a caption. These are computed signals, so a changed template, layout
 * or printer redraws the preview. Dragging runs beside that through one private record, which a
 * press creates, moves read and a release clears. The outcome leaves as emitted positions, and the
 * parent decides what to do with them.
 */
import { booleanAttribute, Component, computed, inject, input, output } from '@angular/core';
import { type LabelField, type LabelLayout, printedFields } from '#common/labels/layout';
import { isPrinterDpi, mmToDots } from '#common/labels/printer-dots';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { LabelFieldView } from './label-field-view';
import {
  draggedPosition,
  fieldId,
  labelDots,
  labelSurface,
  type Point,
  type PreviewPrinter,
  type PreviewTemplate,
  printedCorner,
  rowGeometry,
  type Size,
} from './label-geometry';
import { sampleData } from './sample-content';

interface Drag {
  pointerId: number;
  start: Point;
  /** The field as it was when the drag began. */
  field: LabelField;
  labelOnScreen: Size;
}

/** A label, or a row of them on the roll, drawn to scale with sample values. It never changes the layout itself. */
@Component({
  selector: 'app-label-preview',
  imports: [LabelFieldView],
  templateUrl: './label-preview.html',
  styleUrl: './label-preview.css',
  host: {
    '[class.interactive]': 'interactive()',
    '(pointermove)': 'moveDrag($event)',
    '(pointerup)': 'endDrag($event)',
    '(pointercancel)': 'endDrag($event)',
  },
})
export class LabelPreview {
  readonly template = input<PreviewTemplate | null>();
  readonly layout = input<LabelLayout | null>();
  readonly printer = input<PreviewPrinter | null>();
  readonly printerDpi = input<number>();
  readonly single = input(false, { transform: booleanAttribute });
  readonly interactive = input(false, { transform: booleanAttribute });
  readonly selectedFieldId = input('');
  readonly fieldSelected = output<LabelField>();
  readonly positionChanged = output<Point>();

  private readonly shopName = inject(ShopProfileStore).shopName;
  protected readonly fieldId = fieldId;
  /**
   * Without a layout the labels are drawn with no fields.
   */
  protected readonly fields = computed(() => printedFields(this.layout() ?? { fields: [] }));
  protected readonly data = computed(() => sampleData(this.fields(), this.shopName()));

  protected readonly row = computed(() => {
    const template = this.template();
    if (!template) {
      return null;
    }
    const { media, labels } = rowGeometry(template, this.printer() ?? {}, this.single());
    const { label_width: width, label_height: height } = template;
    const typedDpi = this.printerDpi() ?? 0;
    // A missing resolution counts as 0. A number that is no printer resolution, perhaps half
    // typed, gives way to the template's own.
    const dpi = isPrinterDpi(typedDpi) ? typedDpi : template.dpi;
    // A 203 dpi template on a 300 dpi printer reads "203 DPI on a 300 DPI printer".
    const resolution = dpi === template.dpi ? `${dpi} DPI` : `${template.dpi} DPI on a ${dpi} DPI printer`;
    const kind = labels.length === 1 ? 'single label' : `${labels.length} column`;
    // The surfaces and dotsAcross follow the chosen resolution, while dots depends on the template
    // alone. Drags are converted with dots.
    return {
      media,
      labels: labels.map(({ corner, mediaLeft }) => {
        const surface = labelSurface(template, dpi, mediaLeft);
        return { surface, corner: printedCorner(corner, this.fields(), surface, dpi) };
      }),
      width,
      height,
      caption: `${width} × ${height} mm · ${resolution} · ${kind} preview`,
      dotsAcross: mmToDots(width, dpi),
      dots: labelDots(template),
    };
  });

  private drag: Drag | null = null;

  protected startDrag(event: PointerEvent, field: LabelField, label: HTMLElement): void {
    if (!this.interactive() || event.button !== 0) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    // Capture keeps the moves and the release coming through the label when the pointer leaves it,
    // and from there they bubble to the host's listeners.
    label.setPointerCapture(event.pointerId);
    // A box that kept the focus would keep the arrow keys too.
    label.focus({ preventScroll: true });
    this.fieldSelected.emit(field);
    const start = { x: event.clientX, y: event.clientY };
    // The size on screen is measured once, so the ratio of pixels to dots stays the same
    // throughout the drag.
    this.drag = { pointerId: event.pointerId, start, field, labelOnScreen: label.getBoundingClientRect() };
  }

  protected moveDrag(event: PointerEvent): void {
    const row = this.row();
    if (row && this.drag?.pointerId === event.pointerId) {
      const { start, field, labelOnScreen } = this.drag;
      // Travel counts from the press and not from the previous move. It is therefore added to the
      // field as it was at the start, and rounding cannot pile up.
      const travel = { x: event.clientX - start.x, y: event.clientY - start.y };
      this.positionChanged.emit(draggedPosition(field, travel, labelOnScreen, row.dots));
    }
  }

  protected endDrag(event: PointerEvent): void {
    // A second finger has another pointerId and does not end the drag of the first.
    if (this.drag?.pointerId === event.pointerId) {
      this.drag = null;
    }
  }
}
