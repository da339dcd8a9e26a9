/*
 * Proves which titles weigh on a month, running the real searches against a test database. The
 * records are written once at load time and only read by the tests, so each case sees the same
 * data. Two more checks need no database: that the searches do not overlap, and that a refusal
 * outranks loading.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import { expect, test } from 'vitest'
import { type Despesa, ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { lancarNotaDeCredito } from '@/faturamento/fatura/notaDeCredito'
import type { Fatura, NotaDeCredito } from '@/faturamento/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { registrarPagamento } from '../../registrarPagamento'
import { type Buscas, buscasDoPeriodo } from '../buscasDoPeriodo'
import { lerTitulosDoPeriodo } from './lerTitulosDoPeriodo'

const { banco } = (await entrarNoAmbienteDeTeste('Financeiro')).servidor

const fatura = { status: 'Paga', competencia: '2020-01', valorCentavos: 100 } as Fatura
const nota = { competencia: '2025-03', valorCentavos: 1, descricao: 'Glosa' } as NotaDeCredito
const conta = { status: 'Pendente', dataCompetencia: '2020-01-01', valorCentavos: 100 } as Despesa
/**
 * Half of the 100 already paid falls in March; the other payment is registered later but dated
 * February, and 100 of the 200 stays open.
 */
const emMarco = { ...conta, valorCentavos: 200, pagamentos: [{ em: '2025-03-10', valorCentavos: 50 }] }
/**
 * Most records belong to January 2020 and differ in the one field that should, or should not,
 * bring them into March 2025.
 */
const TITULOS = {
  'faturas/antiga': fatura,
  'faturas/do-mes': { ...fatura, competencia: '2025-03' },
  'faturas/com-credito': { ...fatura, ...lancarNotaDeCredito({ fatura, nota, saldoAntesCentavos: 100 }).patch },
  'faturas/sem-competencia': { status: 'Paga', dataEmissao: '2025-03-02' },
  'faturas/quitada-depois': { ...fatura, dataPagamento: '2025-06-01', ultimoRecebimentoEm: '2025-06-01' },
  'despesas/do-ultimo-dia': { ...conta, dataCompetencia: '2025-03-31' },
  'despesas/quitada-no-mes': { ...conta, dataPagamento: '2025-03-10' },
  'despesas/sem-competencia': { status: 'Pago', dataPagamento: '2025-03-31' },
  'despesas/aberta': conta,
  'despesas/provisao': { ...conta, categoriaId: 'cus-provisoes', origem: ORIGEM_DA_PONTE },
  'despesas/retroativa': { ...emMarco, ...registrarPagamento(emMarco, { em: '2025-02-01', valorCentavos: 50 }).patch },
}
for (const [caminho, dados] of Object.entries(TITULOS)) await banco.gravar(`orgs/alfa/${caminho}`, dados)

// `retroativa` comes with `caixa` only if the back-dated payment did not pull the date of the last
// one back to February. Ids are compared as a sorted list, not a set, so a title found by two
// searches must still appear once; `sem-competencia` appears twice because each collection has
// one.
test.each([
  [{}, []],
  [{ caixa: true }, ['quitada-depois', 'retroativa']],
  [{ abertos: true }, ['aberta', 'retroativa']],
])('março, com %j, traz o que pesa nele e não o resto do passado', async (opcoes, alem) => {
  const { faturas, despesas } = await lerTitulosDoPeriodo(banco, 'alfa', { de: '2025-03', ate: '2025-03', ...opcoes })
  expect([...faturas, ...despesas].map(({ id }) => id).sort()).toEqual(
    ['do-mes', 'com-credito', 'sem-competencia', 'do-ultimo-dia', 'quitada-no-mes', 'sem-competencia', ...alem].sort(),
  )
})

test('o que é do mês e se pagou nele vem uma vez só', () => {
  const dados = { competencia: '2025-03', dataCompetencia: '2025-03-31', dataPagamento: '2025-03-31' }
  // Counts matching searches before any merging, which would hide an overlap.
  const { faturas, despesas } = buscasDoPeriodo({ de: '2025-03', ate: '2025-03' })!
  const vezes = (buscas: Buscas) => buscas.filter(filtros => filtros && passaNosFiltros(filtros, { id: 'x', dados }))
  expect([vezes(faturas).length, vezes(despesas).length]).toEqual([1, 1])
})

test('a leitura recusada é falha, mesmo com outra a caminho', () =>
  expect(estadoDasLeituras({ carregando: true }, { carregando: false, erro: null, semAcesso: 'Sem acesso.' })).toEqual({
    carregando: false,
    erro: 'Sem acesso.',
  }))
