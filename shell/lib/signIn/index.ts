export { defineSecretRequester } from './defineSecretRequester';
