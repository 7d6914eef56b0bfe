export { CallStatisticsContent } from './panel/CallStatisticsContent';
export { StatisticsHeaderAsideContent } from './panel/StatisticsHeaderAsideContent';
