import { bancoDeDados, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()

const DP = 'orgs/alfa/config/dp'
const ANTIGA = { aPartirDe: '2020-01', adiantamento: { dia: 20 } }
const FUTURA = { aPartirDe: '2999-01', adiantamento: { dia: 15 } }

test.each([
  ['RH', 'marca os dias de um mês por vir', { diasDePagamento: { alfa: [ANTIGA, FUTURA] } }, 'gravou'],
  ['Admin', 'apaga os de um mês passado', { diasDePagamento: { alfa: [FUTURA] } }, 'permission-denied'],
  ['RH', 'inventa os de um mês passado', { diasDePagamento: { beta: [ANTIGA] } }, 'permission-denied'],
  ['Operacional', 'marca dias', { diasDePagamento: { beta: [FUTURA] } }, 'permission-denied'],
  ['Operacional', 'muda o noturno', { noturno: { percentual: 40 } }, 'permission-denied'],
] as const)('%s %s', async (papel, _, mudanca, resposta) => {
  await servidor.banco.gravar(DP, { diasDePagamento: { alfa: [ANTIGA] } })
  await entrarNoTeste(servidor, papel)
  const gravacao = gravarDocumento(documentoPorCaminho(bancoDeDados, DP), mudanca, { merge: true })
  expect(
    await gravacao.then(
      () => 'gravou',
      ({ code }) => code,
    ),
  ).toBe(resposta)
})
