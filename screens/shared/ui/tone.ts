/** The meaning of a colour; the styles read it from the `data-tone` attribute. */
export type Tone = 'neutral' | 'info' | 'success' | 'warning' | 'danger';
