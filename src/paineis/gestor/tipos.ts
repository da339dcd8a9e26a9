import type { Dia } from '@/data/calendario/dias'
import type { GravidadeDaCobranca } from './cobranca'
import type { SetorDoGestor } from './setores'

export type SituacaoDaCobranca = 'aberta' | 'dispensada' | 'resolvida' | 'encerrada'

export interface ItemDaCobranca {
  texto: string
  /** O registro de que fala: é por ela que se sabe que a pendência mudou de régua. */
  chave?: string
}

/** Coleção `gestor_cobrancas`: o que uma régua achou, dito a uma das pessoas que o resolvem. */
export interface CobrancaDoGestor {
  id: string
  setor: SetorDoGestor
  reguaId: string
  gravidade: GravidadeDaCobranca
  rotulo: string
  frase: string
  itens: ItemDaCobranca[]
  /** Quantos há além dos que estão em `itens`. */
  maisItens: number
  valorCentavos?: number | null
  situacao: SituacaoDaCobranca
  diasEmAberto: number
  /** O dia em que a pendência começou ou, se ninguém sabe, o da primeira rodada que a achou. */
  desde: Dia
  atualizadaEm: string
  motivoEncerramento?: string
  destino: string
  destinatarioUid: string
  retorno?: string
  retornoEm?: unknown
  lidoEm?: unknown
  dispensadaEm?: unknown
}

export interface LinhaDoRelatorioDoGestor {
  id: string
  gravidade: GravidadeDaCobranca
  rotulo: string
  quantos: number
  diasEmAberto: number
  valorCentavos?: number | null
  porQue?: string
  itens: string[]
  /** A de cada um dos `itens`. */
  chaves?: string[]
  semDestinatario: boolean
  responsaveis: string[]
  dispensadas: number
  destino: string
}

export interface ConsumoDaIa {
  entrada: number
  saida: number
  dolares: number | null
}

/** Coleção `gestor_relatorios`: um por rodada de um setor, e o resumo da semana. */
export interface RelatorioDoGestor {
  id: string
  setor: SetorDoGestor | 'diretor'
  dia: Dia
  em: string
  comIa: boolean
  semIaPorque?: string | null
  resumo: string
  linhas: LinhaDoRelatorioDoGestor[]
  descartes: string[]
  falhas: { fonte: string; motivo: string }[]
  /** Quem o lê, além do Admin. */
  leitores: string[]
  /** Só o Admin a recebe. */
  consumo?: ConsumoDaIa | null
}
