/*
 * Runs the four margin calculations over a made-up year at two sizes, 1,000 contracts and 100, and
 * compares what they cost. Ten times the data at ten times the cost gives a ratio of 10, so the
 * limit of 12 leaves a little slack and catches work that grows faster than its input.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Despesa } from '@/data/lancamentos/despesa'
import { ultimosMeses } from '@/faturamento/central/periodoDaCentral'
import type { Fatura } from '@/faturamento/tipos'
import { margemClientes } from './margemClientes'
import { margemPorContrato } from './margemPorContrato'
import { margemPostos } from './margemPostos'
import { confrontoPrevistoRealizado } from './previstoRealizado'

const MESES = ultimosMeses('2026-12', 12)
const CATEGORIAS = ['cus-salario', 'cus-encargos', 'cus-vt', 'cus-epi', 'des-outras']

/** Por contrato, uma fatura e cinco contas a cada mês. */
function margensDeUmAno(quantos: number) {
  // Contracts go two to a client: c0 and c1 belong to k0, c2 and c3 to k1.
  const contratos = Array.from({ length: quantos }, (_, i) => ({
    id: `c${i}`,
    numero: `${i}`,
    clienteId: `k${i >> 1}`,
  }))
  const postos = contratos.map(({ id, clienteId }) => ({ id, nome: id, clienteId, contratoId: id }))
  const meses = MESES.flatMap(mes => contratos.map((contrato, i) => ({ ...contrato, mes, i })))
  const faturas = meses.map(
    ({ id, clienteId, mes, i }): Fatura => ({
      id: id + mes,
      status: 'Emitida',
      competencia: mes,
      contratoId: id,
      clienteId,
      valorCentavos: 9_000_00 + i,
    }),
  )
  // One account in five names no posto and so goes into the shared structure; 1,000 contracts × 12
  // months × 5 give the 60,000.
  const despesas = meses.flatMap(({ id, mes }) =>
    CATEGORIAS.map(
      (categoriaId): Despesa => ({
        id: id + mes + categoriaId,
        status: 'Pago',
        dataCompetencia: `${mes}-01`,
        valorCentavos: 1_500_00,
        categoriaId,
        postoId: categoriaId === 'des-outras' ? '' : id,
      }),
    ),
  )
  const pedido = { contratos, postos, faturas, despesas, de: MESES[0]!, ate: MESES.at(-1)!, competencia: MESES.at(-1)! }
  // The data is built before this closure is returned, so calling it repeats only the
  // calculations.
  return () => [margemClientes, margemPostos, margemPorContrato, confrontoPrevistoRealizado].map(conta => conta(pedido))
}

export const medir: Medir = async () => ({
  nome: 'as margens de um ano: 60.000 contas ÷ 6.000',
  valor: await comparar(9, margensDeUmAno(1_000), margensDeUmAno(100)),
  limite: 12,
})
