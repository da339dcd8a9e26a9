/*
 * Writes payroll parameters as a client under different roles, then checks what the server accepts
 * and what later calculations read back. The tests share one server and the single document at DP,
 * so each seeds that document through the server's own handle before logging in. One covers
 * refusals by role and by month, the other a minimum wage that changes from a given date without
 * touching earlier months.
 */
import { bancoDeDados, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import type { ValeDesde } from '@nuvem/comum/anteriores'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia } from '@/data/calendario/dias'
import { adicionaisDaFicha } from '../adicionais/remuneracaoContratual'

const servidor = await abrirServidorDosTestes()

const DP = 'orgs/alfa/config/dp'
/**
 * Starts in a month already gone, while FUTURA starts in 2999 so that it is still to come whenever
 * the tests run.
 */
const ANTIGA = { aPartirDe: '2020-01', adiantamento: { dia: 20 } }
const FUTURA = { aPartirDe: '2999-01', adiantamento: { dia: 15 } }

test.each([
  ['RH', 'marca os dias de um mês por vir', { diasDePagamento: { alfa: [ANTIGA, FUTURA] } }, 'gravou'],
  ['Admin', 'apaga os de um mês passado', { diasDePagamento: { alfa: [FUTURA] } }, 'meses que já passaram'],
  ['RH', 'inventa os de um mês passado', { diasDePagamento: { beta: [ANTIGA] } }, 'meses que já passaram'],
  ['Operacional', 'marca dias', { diasDePagamento: { beta: [FUTURA] } }, 'Seu acesso não permite'],
  ['Operacional', 'muda o noturno', { noturno: { percentual: 40 } }, 'Seu acesso não permite'],
] as const)('%s %s', async (papel, _, mudanca, resposta) => {
  // With alfa holding just ANTIGA, sending alfa with FUTURA alone counts as erasing a past month,
  // and sending ANTIGA to beta as inventing one.
  await servidor.banco.gravar(DP, { diasDePagamento: { alfa: [ANTIGA] } })
  await entrarNoTeste(servidor, papel)
  const gravacao = gravarDocumento(documentoPorCaminho(bancoDeDados, DP), mudanca, { merge: true })
  expect(
    await gravacao.then(
      () => 'gravou',
      ({ message }) => message,
    ),
  ).toContain(resposta)
})

test('o salário mínimo digitado em janeiro não muda a insalubridade de dezembro, e desfazê-lo não deixa rastro', async () => {
  // Twenty per cent of this salary would be 40_000, so the expected 32_420, which is 20% of
  // 162_100, shows that the minimum wage is the base.
  const INSALUBRE = { salarioCentavos: 200_000, cargo: 'Vigia', insalubridadePct: 20 }
  const insalubridadeEm = async (dia: Dia) => {
    // The spread is one level deep: a stored risco replaces the default risco whole.
    const config = { ...PARAMETROS_DO_DP_PADRAO, ...(await servidor.banco.ler<ParametrosDoDp>(DP)) }
    return adicionaisDaFicha(INSALUBRE, config, null, dia, fonteDaBase()).insalubridade
  }
  await servidor.banco.gravar(DP, { risco: { baseInsalubridade: 'minimo-nacional' } })
  await entrarNoTeste(servidor, 'RH')
  const digitar = (salarioMinimoCentavos: number, valeDesde: ValeDesde) =>
    gravarDocumento(
      documentoPorCaminho(bancoDeDados, DP),
      { risco: { salarioMinimoCentavos }, valeDesde },
      { merge: true },
    )
  const emCadaMes = async () => [await insalubridadeEm('2026-12-31'), await insalubridadeEm('2027-01-31')]
  expect(await emCadaMes()).toEqual([32_420, 0])
  await digitar(170_000, '2027-01-01')
  expect(await emCadaMes()).toEqual([32_420, 34_000])
  // A second value for the same start date corrects January to 34_200; December must not pick up
  // the 170_000 it replaces, which would give 34_000.
  await digitar(171_000, '2027-01-01')
  expect(await emCadaMes()).toEqual([32_420, 34_200])
  await digitar(0, '2027-01-01')
  expect(await servidor.banco.ler(DP)).not.toHaveProperty('anteriores')
  // Uma empresa nova: os parâmetros nascem com esta gravação, e o que valia eram os de fábrica.
  await servidor.banco.apagar(DP)
  await digitar(170_000, '2027-01-01')
  expect(await emCadaMes()).toEqual([32_420, 34_000])
})
