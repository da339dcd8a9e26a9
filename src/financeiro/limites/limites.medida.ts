/*
 * Measures how the cost of evaluating limits grows with the amount of data. It builds a synthetic
 * year at two sizes, one ten times the other, before the timed callbacks run, so that building
 * them stays out of the measurement. Linear work gives a ratio near 10, and the bound of 12 leaves
 * little room above that, while quadratic work would approach 100.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { mesesEntre } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { avaliarLimites } from './avaliarLimites'
import type { DadosDoMes, LimiteDeGasto } from './tipos'

const MESES = mesesEntre('2026-01', '2026-12')

const vezes = <T>(n: number, criar: (i: number) => T) => Array.from({ length: n }, (_, i) => criar(i))

function umAno(quantosPostos: number): DadosDoMes {
  // Four consecutive posts share a client, so p0 to p3 belong to c0.
  const postos = vezes(quantosPostos, i => ({ id: `p${i}`, clienteId: `c${i >> 2}` }))
  const posto = (i: number) => postos[i % quantosPostos]!
  // Two parts of 50,00 add up to the 100,00 of the expense that carries them.
  const parte = (i: number) => ({ categoriaId: 'cus-epi', postoId: posto(i).id, centroCustoId: null, centavos: 50_00 })
  const despesas = MESES.flatMap(mes =>
    vezes<Despesa>(quantosPostos * 5, i => ({
      id: `${mes}-${i}`,
      status: 'Pago',
      dataCompetencia: `${mes}-01`,
      valorCentavos: 100_00,
      categoriaId: 'cus-material',
      postoId: posto(i).id,
      ...(i % 20 === 0 && { rateio: [parte(i), parte(i + 1)] }),
    })),
  )
  const faturas = MESES.flatMap(competencia =>
    postos.map(
      ({ id, clienteId }) => ({ id, clienteId, competencia, status: 'Paga', valorCentavos: 900_00 }) as Fatura,
    ),
  )
  // Odd limits watch a post with a fixed amount and even ones a client with a percentage.
  const limites = vezes<LimiteDeGasto>(quantosPostos / 5, i => {
    const teto = { tipo: i % 2 ? 'valor' : 'percentual-da-receita', valorCentavos: 600_00, percentual: 70 } as const
    return {
      id: `l${i}`,
      escopo: i % 2 ? 'posto' : 'cliente',
      alvoId: `${i % 2 ? 'p' : 'c'}${i}`,
      ...teto,
      anual: teto,
    }
  })
  return { postos, despesas, faturas, limites, mes: '2026-12', hoje: '2026-12-15' }
}

export const medir: Medir = async () => {
  const inteiro = umAno(1_000)
  const decimo = umAno(100)
  return {
    nome: '200 limites sobre 60.000 contas ÷ um décimo de tudo',
    valor: await comparar(
      15,
      () => avaliarLimites(inteiro),
      () => avaliarLimites(decimo),
    ),
    limite: 12,
  }
}
