export { Accordion, type AccordionProps } from './Accordion/Accordion';
export {
  AccordionSimple,
  AccordionSimpleExpandable,
  type AccordionSimpleProps,
} from './AccordionSimple/AccordionSimple';
