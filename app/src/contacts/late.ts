export { createDialedValueAutocomplete } from './autocomplete/createDialedValueAutocomplete';
