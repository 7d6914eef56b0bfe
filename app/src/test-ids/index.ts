// Every `data-testid` of the page. They are for the tour and the shell: tests find elements by role and name.
export * from './inCall';
export * from './tour';
