/*
 * Exercises closing and reopening months through the server functions, then reads the database to
 * see what was left behind. It covers the order of months, the reasons kept on record, the effect
 * on depreciation and who is refused. The closing limit lives in config/dp, while each month has
 * its own record; the tests look at both, since an action on one month can touch several records.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test } from 'vitest'
import type { Ativo } from '@/almoxarifado/tipos'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { depreciacaoPorMes } from '../../projecao/depreciacao'
import type { FechamentoFinanceiro } from '../fechamentoDoMes'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const { banco, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const motivo = 'Faltou a nota do aluguel'

const fechar = noServidor<typeof import('./fecharMesFinanceiro.funcao')>('fecharMesFinanceiro')
const reabrir = noServidor<typeof import('./reabrirMesFinanceiro.funcao')>('reabrirMesFinanceiro')
const registro = (mes: string) => banco.ler<FechamentoFinanceiro>(`${RAIZ}/financeiro_fechamentos/${mes}`)

test('fechar só anda para a frente, e não mexe na parte do faturamento', async () => {
  const faturamento = { estado: 'fechado' }
  // The month's record already exists with the invoicing part, and config/dp with another setting;
  // both must come through the closing intact, which calls for merging instead of overwriting.
  await banco.gravar(`${RAIZ}/financeiro_fechamentos/2025-06`, { faturamento })
  await banco.mesclar(`${RAIZ}/config/dp`, { minutosParaFalta: 15 })
  expect(await fechar({ mes: '2025-06' })).toEqual({ fechadoAte: '2025-06' })
  expect(await registro('2025-06')).toMatchObject({ faturamento, concluidoPor: 'Marta', concluidoEm: hoje() })
  await expect(fechar({ mes: '2025-03' })).rejects.toThrow('03/2025 já está fechado')
  // The month after the current one is worked out from today, so this case stays in the future
  // whenever the test runs.
  await expect(fechar({ mes: proximaCompetencia(hoje().slice(0, 7)) })).rejects.toThrow('ainda não começou')
  expect(await banco.ler(`${RAIZ}/config/dp`)).toMatchObject({ fechadoAte: '2025-06', minutosParaFalta: 15 })
})

test('reabrir pede o motivo e fica anotado em cada mês que reabre', async () => {
  // The limit is written directly, without closing any month, so the records start with no
  // reopenings from this test.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2025-06' })
  await expect(reabrir({ mes: '2025-05', motivo: ' ' })).rejects.toThrow('motivo')
  await expect(reabrir({ mes: '2025-07', motivo })).rejects.toThrow('não está fechado')
  // A month so far back would reopen hundreds of months together, and that is refused by its
  // quantity, not for being open.
  await expect(reabrir({ mes: '1990-01', motivo })).rejects.toThrow('de uma vez')
  await reabrir({ mes: '2025-06', motivo })
  await fechar({ mes: '2025-06' })
  // Reopening May takes June along, and the limit steps back to April, the month just before.
  expect(await reabrir({ mes: '2025-05', motivo })).toEqual({ fechadoAte: '2025-04' })
  const ato = { por: 'Marta', porUid: uids.Financeiro, motivo }
  const reaberturas = await Promise.all(
    ['2025-04', '2025-05', '2025-06'].map(async mes => (await registro(mes))?.reaberturas),
  )
  // April was not reached and has no list. May has one entry, and June two: its own reopening and
  // the one brought by May. The closing in between did not erase the first.
  expect(reaberturas).toMatchObject([undefined, [ato], [ato, ato]])
})

test('o bem cadastrado depois de fechar o mês só deprecia nos abertos, sem recuperar os fechados', async () => {
  // Setting June as closed and then closing December leaves every sampled month of 2025 closed
  // before the vehicle exists.
  await banco.mesclar(`${RAIZ}/config/dp`, { fechadoAte: '2025-06' })
  await fechar({ mes: '2025-12' })
  await banco.gravar(`${RAIZ}/ativos/carro`, {
    categoria: 'Veículo',
    valorAquisicaoCentavos: 60_000_00,
    dataAquisicao: '2025-01-10',
  })
  const meses = ['2025-03', '2025-12', '2026-01', '2026-02']
  const depreciacao = async () => {
    const [ativos, fechamentos] = await Promise.all([
      banco.buscar<Ativo>(`${RAIZ}/ativos`),
      banco.buscar<FechamentoFinanceiro>(`${RAIZ}/financeiro_fechamentos`),
    ])
    const { porMes } = depreciacaoPorMes({ ativos, fechamentos, despesas: [], meses })
    return Object.fromEntries(porMes.map(({ competencia, centavos }) => [competencia, centavos]))
  }
  // 60_000_00 yields 1_000_00 a month. Closed months do not show up at all, and January does not
  // make up for them.
  expect(await depreciacao()).toEqual({ '2026-01': 1_000_00, '2026-02': 1_000_00 })
  await fechar({ mes: '2026-01' })
  await banco.atualizar(`${RAIZ}/ativos/carro`, { valorAquisicaoCentavos: 90_000_00 })
  // January was closed at 1_000_00 and keeps that value, while February, still open, follows the
  // new price: 90_000_00 yields 1_500_00.
  expect(await depreciacao()).toEqual({ '2026-01': 1_000_00, '2026-02': 1_500_00 })
  await reabrir({ mes: '2025-12', motivo })
  // Reopening December also reopens January, so both are recalculated at the current price. March
  // stays closed and therefore absent.
  expect(await depreciacao()).toEqual({ '2025-12': 1_500_00, '2026-01': 1_500_00, '2026-02': 1_500_00 })
})

// The company limit is saved before signing in with the role. The code is checked, not just the
// failure, because a month could also be refused for its closing state.
test.each(['RH', 'Financeiro'] as const)('não fecha nem reabre o %s que só vê uma empresa', async papel => {
  await banco.atualizar(`${RAIZ}/usuarios/${uids[papel]}`, { permissoes: { empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, papel)
  await expect(fechar({ mes: '2025-08' })).rejects.toMatchObject({ code: 'permission-denied' })
  await expect(reabrir({ mes: '2025-01', motivo })).rejects.toMatchObject({ code: 'permission-denied' })
})
