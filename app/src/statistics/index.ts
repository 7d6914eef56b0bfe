export { defineCollectStatistics } from './defineCollectStatistics';
export { type CallStatisticsStore, createEmptyCallStatistics } from './model/CallStatistics';
