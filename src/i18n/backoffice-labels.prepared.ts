/*
 * Hands on the Indonesian and Chinese labels as JSON texts.
 */
import { preparedTexts } from './prepared-texts';
import labelList from './texts/backoffice-labels.tsv';

export const { id, 'zh-CN': zh } = preparedTexts(labelList);
