import { booleanAttribute, Component, input } from '@angular/core';
import { Icon } from './icon';

/** A framed section. Content marked `cardActions` stands beside the heading, content marked `cardFooter` below the body. */
@Component({
  selector: 'app-card',
  imports: [Icon],
  templateUrl: './card.html',
  styleUrl: './card.css',
  host: { class: 'om-card', '[class.flush]': 'flush()' },
})
export class Card {
  readonly heading = input<string>();
  readonly subheading = input<string | null>();
  readonly icon = input<string>();
  /** No padding around the body: for a table, a list or a toolbar that reaches the edges. */
  readonly flush = input(false, { transform: booleanAttribute });
}
