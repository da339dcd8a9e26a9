import type { Dia } from '../../calendario/dias'
import type { DefinicaoDaChave } from '../linhas'
import type { IdDaFonte } from './fontes'

/** A norma e, quando se sabe, o artigo. */
export type Citacao = readonly [fonte: IdDaFonte, dispositivo?: string]

export type ValorEmbutido = {
  inicio: Dia | null
  fim: Dia | null
  /** Nulo enquanto a norma não sai ou ninguém a conferiu: a linha existe, mas nenhuma conta a usa. */
  valor: unknown
  normas: readonly Citacao[]
  complemento?: Record<string, unknown>
}

export type ChaveEmbutida = DefinicaoDaChave & { valores: readonly ValorEmbutido[] }
export type ChavesEmbutidas = Record<string, ChaveEmbutida>

/** De quando a plataforma conferiu as normas antigas, cujo começo nenhuma conta precisa saber. */
export const LEITURA_DAS_NORMAS: Dia = '2024-01-01'

/** PIS e COFINS acabam na virada para 2027, e com eles tudo o que se calcula pela soma dos três tributos. */
export const ULTIMO_DIA_DO_PIS_COFINS: Dia = '2026-12-31'

type Complemento = Record<string, unknown>

export const de = (
  inicio: Dia,
  fim: Dia | null,
  valor: unknown,
  normas: readonly Citacao[],
  complemento?: Complemento,
): ValorEmbutido => ({ inicio, fim, valor, normas, ...(complemento && { complemento }) })

/** O que já valia antes da leitura das normas; com fim, até o dia em que deixa de valer. */
export const jaValia = (
  valor: unknown,
  normas: readonly Citacao[],
  fim: Dia | null = null,
  complemento?: Complemento,
): ValorEmbutido => ({ inicio: null, fim, valor, normas, ...(complemento && { complemento }) })

export const aConfirmar = (inicio: Dia, normas: readonly Citacao[] = []): ValorEmbutido => ({
  inicio,
  fim: null,
  valor: null,
  normas,
})
