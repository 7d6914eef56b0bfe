/*
 * Shows the pickers that accept typing beside those that only let you choose, all set to the same
 * moment. No story passes `onChange`, so a chosen value is not kept.
 */
import { Icon } from '../../icons/Icon/Icon';
import { DateTimePicker } from '../DateTimePicker/DateTimePicker';
import { TimePicker } from '../TimePicker/TimePicker';
import { DatePicker } from './DatePicker';

/**
 * The pickers accept only what lies ahead, so the sample date has to move along with the current
 * year.
 */
const nextYear = new Date().getFullYear() + 1;
/**
 * Months count from zero: in 2030 this gives 14 March 2031, 10:30 local time.
 */
const start = new Date(nextYear, 2, 14, 10, 30).getTime();
const row = { display: 'grid', gridTemplateColumns: 'repeat(3, 200px)', gap: 16 };

export const ToType = () => (
  <div style={row}>
    <DatePicker label="Start date" locale="de" value={start} icon={<Icon icon="event" />} trailing />
    <TimePicker label="Start time" locale="de" value={start} icon={<Icon icon="query_builder" />} trailing />
    <DatePicker invalid label="End date" locale="de" helperText="Ends before it begins" value={start} />
  </div>
);

export const ToChoose = () => (
  <div style={row}>
    <DateTimePicker label="Date" locale="en" dateFormat="d MMMM, yyyy" value={start} icon={<Icon icon="event" />} />
    <DateTimePicker
      showTimeSelect
      showTimeSelectOnly
      label="Completion time"
      locale="en"
      dateFormat="HH:mm"
      timeFormat="HH:mm"
      timeIntervals={5}
      value={start}
    />
  </div>
);
