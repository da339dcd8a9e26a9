import type { PapelBase } from '@/sessao/tipos'
import type { CartaoDoPainel } from './cartao'
import type { PeriodoDoPainel } from './periodos'

/** Quantas das doze colunas o cartão toma depende também do aparelho. */
export type LarguraDaPeca = 'quarto' | 'terco' | 'metade' | 'dois-tercos' | 'inteira'
export type AlturaDaPeca = 'auto' | 'baixa' | 'media' | 'alta'

/** Um cartão posto no painel inicial. O id é o do catálogo, ou ele com o de uma empresa (`idDaPeca`). */
export interface PecaDoPainel {
  id: string
  largura: LarguraDaPeca
  altura: AlturaDaPeca
  titulo?: string
  /** O assunto sob o qual se agrupa. */
  secao?: string
  periodo?: PeriodoDoPainel
}

export interface MontagemDoPainel {
  /** O que vê quem não tem um painel do seu papel. */
  geral: PecaDoPainel[]
  papeis: Partial<Record<PapelBase, PecaDoPainel[]>>
}

/** O lugar de um cartão na grade da televisão, em células. */
export interface PosicaoNaParede {
  id: string
  x: number
  y: number
  w: number
  h: number
}

export interface TelaDoPainelTv {
  id: string
  nome: string
  segundos: number
  linhas: number
  layout: PosicaoNaParede[]
}

export interface PainelTv {
  id: string
  nome: string
  /** Vazia: as empresas que o login vê. */
  empresaId: string
  telas: TelaDoPainelTv[]
}

export interface EscolhaDoCartao {
  id: string
  visivel?: boolean
  papeis?: PapelBase[]
}

export type TemaDaTv = 'escuro' | 'claro' | 'marca' | 'livre'

export interface CoresDoPainel {
  temaTv?: TemaDaTv
  fundoTv?: string
  destaqueTv?: string
  densidadeTv?: 'compacta' | 'confortavel'
  marca?: string
  bom?: string
  atencao?: string
  ruim?: string
  neutro?: string
}

/** O documento `config/painel`. Nada nele é obrigatório, e o que veio estragado é ignorado. */
export interface ConfigDoPainel {
  blocos?: EscolhaDoCartao[]
  ordem?: string[]
  arranjo?: MontagemDoPainel | null
  cores?: CoresDoPainel
  paineisTv?: PainelTv[]
  layoutTv?: PosicaoNaParede[]
  linhasTv?: number
  layoutTvProprio?: boolean
  atualizadoPor?: string
}

/** Um cartão do catálogo com o que o cliente escolheu para ele. */
export interface BlocoDoPainel extends CartaoDoPainel {
  visivel: boolean
  papeis: readonly PapelBase[]
  configurado: boolean
}
