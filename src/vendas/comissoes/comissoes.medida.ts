/*
 * Measures how the calculation of a month's commissions grows with the number of contracts,
 * comparing 500 against 50. Each size gets its own rules, contracts, invoices and paid accounts,
 * built before timing, so the measured function does nothing but call apurarComissoes.
 */
import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { mesAnterior } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { apurarComissoes } from './apurarComissoes'
import { despesaDaComissao } from './despesaDaComissao'
import { REGRA_PADRAO } from './regraEfetiva'
import type { RegraDeComissao } from './tipos'

const MES = DIA_DAS_MEDIDAS.slice(0, 7)
const MESES = 26
const VENDEDORES = 5

/** Os meses passados já foram pagos: é contra eles que se confere o que chegou tarde. */
function preparar(quantosContratos: number) {
  const regras = Array.from(
    { length: VENDEDORES },
    (_, i): RegraDeComissao => ({
      ...REGRA_PADRAO,
      id: `r${i}`,
      vendedorId: `v${i}`,
      vendedorNome: `Vendedor ${i}`,
      percentualPct: 3,
      prazoMeses: 0,
      desligadoEm: null,
    }),
  )
  const contratos = Array.from(
    { length: quantosContratos },
    (_, i): Contrato => ({ id: `c${i}`, numero: `C-${i}`, clienteId: `cli${i}`, vigenciaInicio: '2024-01-01' }),
  )
  // One invoice per contract in each of the 26 months: 1,300 for the small case and 13,000 for the
  // large one.
  const faturas = contratos.flatMap(({ id, clienteId }) =>
    Array.from({ length: MESES }, (_, i): Fatura => {
      const competencia = mesAnterior(MES, i)
      const dataEmissao = `${competencia}-05`
      return {
        id: `${id}-${competencia}`,
        contratoId: id,
        clienteId,
        numero: '1',
        status: 'Emitida',
        competencia,
        dataEmissao,
        valorCentavos: 1_000_000,
      }
    }),
  )
  // Deals the contracts out in turn: contract 7 goes to seller 2, as 7 % 5 is 2.
  const quemVendeu = new Map(contratos.map(({ id }, i) => [id, regras[i % VENDEDORES]!]))
  const contas: Despesa[] = []
  // Holds the same contas array that the loop below fills, so the returned function sees the paid
  // accounts.
  const fontes = { contratos, faturas, regras, quemVendeu, contas }
  // Goes from 25 months back to 1, oldest first. Month 0 is left without an account because it is
  // the one to be measured.
  for (let i = MESES - 1; i > 0; i--) {
    const mes = mesAnterior(MES, i)
    // With no accounts, each past month is worked out from its own invoices alone.
    for (const comissao of apurarComissoes({ ...fontes, contas: [] }, mes)) {
      const { id, campos } = despesaDaComissao(comissao, { mes, diaDePagamento: 10, existe: false })
      // The status comes after campos so that it prevails; the zero comes before and is just a
      // default.
      contas.push({ valorCentavos: 0, ...campos, id, status: 'Pago' })
    }
  }
  return () => apurarComissoes(fontes, MES)
}

/** Sozinha, a pequena dura menos que um respiro da máquina: dez seguidas duram o que se pode comparar. */
const VEZES = 10

export const medir: Medir = async () => {
  const pequena = preparar(50)
  const dezPequenas = () => {
    for (let i = 0; i < VEZES; i++) pequena()
  }
  // The large case is compared with ten small runs, so the ratio is multiplied by ten again. Time
  // proportional to the contracts gives about 10, and the limit of 12 leaves little room above
  // that.
  return {
    nome: 'as comissões de um mês, sobre 26 meses de faturas: 500 contratos ÷ 50',
    valor: VEZES * (await comparar(15, preparar(500), dezPequenas)),
    limite: 12,
  }
}
