/*
 * Generates one demonstration document, config, from the standard identity with its id, display
 * name and slogan replaced.
 */
import { identidadePadrao } from '../../../../src/shell/identidade/identidade'
import { documento, type ParteDaDemonstracao } from './base/partes'

const identidade = {
  ...identidadePadrao,
  id: 'layout',
  nomeExibicao: 'Grupo Atalaia',
  slogan: 'Vigilância, limpeza e portaria',
}

export const parte: ParteDaDemonstracao = { gerar: () => [documento('config', identidade)] }
