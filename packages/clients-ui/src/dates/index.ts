export { DatePicker, type DatePickerProps } from './DatePicker/DatePicker';
export { DateTimePicker, type DateTimePickerProps } from './DateTimePicker/DateTimePicker';
export { TimePicker, type TimePickerProps } from './TimePicker/TimePicker';
