/** The most copies that a new label job, such as a duplicate, may ask for. */
export const MAX_JOB_COPIES = 4;

/** The most copies that a print may ask for in place of a pending job's own number. */
export const MAX_COPIES_OVERRIDE = 100;
