/*
 * Gathers the access rules of the time clock into one table, joining those of devices, attendance
 * and batches with the ones declared here. Two of its entries are reduced copies of larger
 * collections, limited to the listed fields.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, doServidor } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { acessoDosAparelhos, configDosAparelhos } from './aparelhos/acessoDosAparelhos'
import { acessoDaFrequencia } from './frequencia/acessoDaFrequencia'
import { acessoDosLotes } from './lotes/acessoDosLotes'
import { regraDosRostos } from './rosto/regraDosRostos'

export const config: RegrasDeConfig = configDosAparelhos

/**
 * The spreads come first, so an entry written below them would replace a spread one of the same
 * name.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  ...acessoDosAparelhos,
  ...acessoDaFrequencia,
  ...acessoDosLotes,
  biometria: regraDosRostos('biometria'),
  biometria_eventos: regraDosRostos('biometria_eventos'),
  clientes_nomes: {
    ...doServidor('clientes_nomes'),
    copiaDe: { colecao: 'clientes', campos: ['nome', 'razaoSocial'] },
  },
  // Cada rosto são milhares de números: uma lista de pessoas só quer saber se ele existe.
  rostos_cadastrados: {
    ...doServidor('biometria', ['funcionarioId']),
    copiaDe: { colecao: 'biometria', campos: ['funcionarioId', 'ativo'] },
  },
}
