/** Says how something stands, by the colour of its tag. */
export type Tone = 'plain' | 'brand' | 'green' | 'amber' | 'red';
