import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { acessoDosAparelhos, configDosAparelhos } from './aparelhos/acessoDosAparelhos'
import { regraDosRostos } from './rosto/regraDosRostos'

const porPessoaEDia = [['funcionarioId', 'data'], ['data']]

export const config: RegrasDeConfig = configDosAparelhos

export const acesso: TabelaDeAcesso<Ator> = {
  ...acessoDosAparelhos,
  // Uma batida vale dinheiro: nenhuma página as grava nem as corrige diretamente.
  pontos: {
    ...leituraDe('pontos'),
    escreve: () => false,
    indices: [...porPessoaEDia, ['postoId', 'data'], ['dispositivoId', 'nsr']],
  },
  frequencia_ajustes: {
    ...leituraDe('frequencia_ajustes'),
    // O motivo é texto livre, e muitas vezes conta uma doença: lê-o quem lê os das ausências.
    ocultos: quem => (leColecaoInteira('ocorrencias_detalhe', quem) ? [] : ['motivo']),
    escreve: () => false,
    indices: porPessoaEDia,
  },
  biometria: regraDosRostos('biometria'),
  biometria_eventos: regraDosRostos('biometria_eventos'),
  // Cada rosto são milhares de números: uma lista de pessoas só quer saber se ele existe.
  rostos_cadastrados: {
    ...leituraDe('biometria'),
    escreve: () => false,
    copiaDe: { colecao: 'biometria', campos: ['funcionarioId', 'ativo'] },
    indices: [['funcionarioId']],
  },
}
