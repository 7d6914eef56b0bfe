/*
 * Names what the actions and reactions are given to work with: the model instance, and the two
 * adapters to the server and the application.
 */
import type { RequestWordCoreApi } from '../adapters/RequestWordCoreApi';
import type { RequestWordServerApi } from '../adapters/RequestWordServerApi';
import type { RequestWordInstance } from './RequestWordModel';

export type RequestWordAdapters = { serverApi: RequestWordServerApi; coreApi: RequestWordCoreApi };

export type RequestWordContext = { instance: RequestWordInstance; dependencies: RequestWordAdapters };
