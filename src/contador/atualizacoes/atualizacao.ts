import { type DimensoesDaLinha, mesmasDimensoes } from '@/data/base/linhas'
import type { UnidadeDaBase } from '@/data/base/valores'
import type { Dia } from '@/data/calendario/dias'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado } from '@/data/contador/vigencia'

export const ATUALIZACOES = 'contabil_atualizacoes'

/** Coleção `contabil_atualizacoes`: a lei mudou o que o contador tem com um valor próprio. O id repete a publicação e a empresa. */
export interface AtualizacaoDaLei {
  id: string
  empresaId: string
  publicacaoId: string
  chave: string
  rotulo: string
  dimensoes: DimensoesDaLinha
  valorNovo: unknown
  unidade: UnidadeDaBase
  vigencia: { inicio: Dia; fim: Dia | null }
  norma: string
  url: string | null
  criadaEm: string
  /** "retirada": a plataforma desfez a mudança antes da decisão. */
  situacao: 'esperando' | 'mantida' | 'retirada'
  justificativa?: string
  decididaPorUid?: string
  decididaEm?: string
}

type ValorProprio = Pick<ValorDoContador, 'situacao' | 'origem' | 'vigencia' | 'publicadoEm' | 'chave' | 'dimensoes'>
type Mudanca = Pick<AtualizacaoDaLei, 'chave' | 'dimensoes' | 'vigencia'>

/** O valor que passa por cima da lei no dia em que ela muda. O herdado não passa: ninguém o conferiu. */
export const passaPorCima = (valor: ValorProprio, { chave, dimensoes, vigencia }: Mudanca): boolean =>
  valor.chave === chave &&
  mesmasDimensoes(valor.dimensoes, dimensoes) &&
  valor.situacao === 'publicado' &&
  !ehHerdado(valor) &&
  (valor.vigencia.fim === null || valor.vigencia.fim >= vigencia.inicio)

/** Quem publicou outro valor depois da mudança, ou tirou o seu, já decidiu. */
export const esperaDecisao = (atualizacao: AtualizacaoDaLei, valores: readonly ValorProprio[]): boolean =>
  atualizacao.situacao === 'esperando' &&
  valores.some(valor => passaPorCima(valor, atualizacao) && (valor.publicadoEm ?? '') <= atualizacao.criadaEm)
