import type { CamposLembrados } from '@nuvem/comum/anteriores'
import type { RegraDeComissao, RegraEfetiva, ValoresDaRegra } from './tipos'

/** Com zero por cento, quem não tem regra não recebe nada. */
export const REGRA_PADRAO: ValoresDaRegra = {
  ativo: true,
  base: 'faturado',
  percentualPct: 0,
  prazoMeses: 12,
  aoDesligar: 'encerra',
  diaDePagamento: 10,
  tetoNoMesCentavos: null,
  retencaoEntraNaBase: true,
}

const { diaDePagamento: _, aoDesligar: __, ...QUE_RENDEM } = REGRA_PADRAO

/**
 * O que um mês rendeu, e a quem, não muda por a regra mudar, ou se desligar, antes de ele se lançar. O que se combina com quem sai
 * vale desde a saída, ainda que se escreva depois.
 */
export const LEMBRADOS_DA_REGRA = {
  porMes: { ...QUE_RENDEM, tetoNoMesCentavos: 0, vendedorId: null, vendedorNome: null },
} satisfies CamposLembrados

const VALORES = Object.keys(REGRA_PADRAO) as (keyof ValoresDaRegra)[]

type Camada = Partial<RegraDeComissao> | null | undefined

interface Camadas {
  /** Quem vendeu o contrato. */
  doContrato?: { vendedorId?: string; vendedorNome?: string }
  negociada?: Camada
  doVendedor?: Camada
  padrao?: Camada
}

const preenchido = (valor: unknown): boolean => valor !== undefined && valor !== null && valor !== ''

/** A regra que vale para um contrato: o que a negociada não diz vem da do vendedor. Nula quando ninguém o vendeu. */
export function regraEfetiva({ doContrato = {}, negociada, doVendedor, padrao }: Camadas): RegraEfetiva | null {
  const vendedorId = doContrato.vendedorId || negociada?.vendedorId || doVendedor?.vendedorId
  if (!vendedorId) return null
  const valores = { ...REGRA_PADRAO }
  for (const camada of [padrao, doVendedor, negociada])
    for (const campo of VALORES) if (preenchido(camada?.[campo])) Object.assign(valores, { [campo]: camada![campo] })
  return {
    ...valores,
    id: negociada?.id || doVendedor?.id || `padrao-${vendedorId.replace(/[^\w-]/g, '-')}`,
    vendedorId,
    vendedorNome: doContrato.vendedorNome || negociada?.vendedorNome || doVendedor?.vendedorNome || '',
    desligadoEm: doVendedor?.desligadoEm || null,
  }
}
