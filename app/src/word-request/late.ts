export { RequestWord } from './RequestWord';
export { RequestWordFab, RequestWordSquaredFab } from './view/RequestWordFab';
