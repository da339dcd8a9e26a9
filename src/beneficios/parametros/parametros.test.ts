/*
 * Checks the payroll parameters from both sides: what each role may write to or read from the
 * stored document, and how values are treated before they are saved or used. The access tests go
 * through the client API under a signed-in role, against a document rewritten for every case. The
 * remaining tests call plain functions for the draft, the credit day and the history of the
 * missed-punch mode.
 */
import { bancoDeDados, documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { comAsMudancas, semOQueJaVale } from '@/cadastro/parametros/rascunho'
import { type FaltaDoPonto, modoDaFaltaDoPonto, registroDoModoDaFalta } from './faltaDoPonto'
import { parametrosDoPedidoBeneficio } from './parametrosDoPedidoBeneficio'

const servidor = await abrirServidorDosTestes()

// Limits RH to the company alfa; the cases about its own and another company depend on this.
await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.RH}`, { 'permissoes.empresasPermitidas': ['alfa'] })

const DP = 'orgs/alfa/config/dp'
const CRIADA = { acao: 'criada', em: '2026-01-01' }
const ATIVA = { id: 'cct', situacao: 'ativa', historico: [CRIADA], procedencia: { uf: { origem: 'pdf' } } }
/**
 * One draft agreement per company, in this order: index 0 belongs to alfa and index 1 to beta.
 */
const ACORDOS = ['alfa', 'beta'].map(id => ({ id, situacao: 'rascunho', instrumento: 'ACT', empresaIds: [id] }))
const GUARDADO = {
  perfis: [{ id: 'asg' }, { id: 'vigia' }],
  politicasBeneficio: [ATIVA, { id: 'nova', situacao: 'rascunho' }, ...ACORDOS],
  operadorasPorEmpresa: { alfa: { vrLocalEntrega: 'SEDE' } },
  apb: { idClienteOperadora: '1' },
}

const SO_POR_VERSAO = 'só muda por uma versão nova'

// The last column is the expected outcome: true when the write goes through, false when it is
// refused for lack of access, and a text when the refusal must contain that text. Lists are sent
// whole, so an item left out counts as removed.
test.each([
  ['RH', 'muda um perfil', { perfis: [{ id: 'vigia', nome: 'Vigia' }, { id: 'asg' }] }, true],
  ['RH', 'tira um perfil', { perfis: [{ id: 'asg' }] }, false],
  ['Admin', 'tira um perfil', { perfis: [{ id: 'asg' }] }, true],
  [
    'RH',
    'tira um rascunho e edita a ativa',
    { politicasBeneficio: [{ ...ATIVA, historico: [CRIADA, { acao: 'editada' }] }, ...ACORDOS] },
    true,
  ],
  ['RH', 'tira o acordo da sua empresa', { politicasBeneficio: [ATIVA, ACORDOS[1]] }, true],
  ['RH', 'tira o acordo de outra empresa', { politicasBeneficio: [ATIVA, ACORDOS[0]] }, false],
  ['Admin', 'tira a política ativa', { politicasBeneficio: [] }, SO_POR_VERSAO],
  ['Admin', 'volta a ativa a rascunho', { politicasBeneficio: [{ ...ATIVA, situacao: 'rascunho' }] }, SO_POR_VERSAO],
  ['Admin', 'encurta o histórico', { politicasBeneficio: [{ ...ATIVA, historico: [] }] }, SO_POR_VERSAO],
  ['Financeiro', 'muda a operadora', { operadorasPorEmpresa: { beta: { cep: '1' } } }, true],
  ['Operacional', 'muda o PAT', { patPorEmpresa: { alfa: true } }, false],
  ['RH', 'muda a sua empresa', { operadorasPorEmpresa: { alfa: { cep: '1' } } }, true],
  ['RH', 'muda outra empresa', { operadorasPorEmpresa: { beta: { cep: '1' } } }, false],
  ['RH', 'assina por outro', { beneficioFaltaDoPonto: { modo: 'pedido', porUid: 'outro' } }, false],
] as const)('%s %s', async (quem, _, mudanca, grava) => {
  // Starting again from the same document keeps a change accepted in one case out of the next.
  await servidor.banco.gravar(DP, GUARDADO)
  await entrarNoTeste(servidor, quem)
  const gravacao = gravarDocumento(documentoPorCaminho(bancoDeDados, DP), mudanca, { merge: true })
  // Success becomes true and a refusal becomes its message, so one comparison serves both. For
  // false, the `||` falls through to the general access message.
  expect(
    await gravacao.then(
      () => true,
      ({ message }) => message,
    ),
  ).toEqual(grava === true || expect.stringContaining(grava || 'Seu acesso não permite'))
})

// An employee gets the active policy without its history and origin, and none of the operator
// settings, while Financeiro reads the document whole.
test.each([
  ['Financeiro', GUARDADO],
  [
    'Colaborador',
    {
      perfis: GUARDADO.perfis,
      politicasBeneficio: [{ id: 'cct', situacao: 'ativa' }, ...GUARDADO.politicasBeneficio.slice(1)],
    },
  ],
] as const)('o que %s lê', async (papel, lido) => {
  await servidor.banco.gravar(DP, GUARDADO)
  await entrarNoTeste(servidor, papel)
  expect((await lerDocumento(documentoPorCaminho(bancoDeDados, DP))).data()).toEqual(lido)
})

test('só vai ao banco o que a pessoa mudou, por mais fundo que esteja', () => {
  const alfa = { cep: '1', uf: 'RJ', homologado: { vr: { em: 'ontem' } } }
  const config = { ...PARAMETROS_DO_DP_PADRAO, operadorasPorEmpresa: { alfa } }
  // Each edit is merged into the draft, then whatever equals the stored value is taken out. `uf`
  // goes to 'SP' and back to 'RJ', so it disappears. A null over the existing `vr` stays as a real
  // change, but a null for `jae`, which has nothing stored, is dropped.
  const mudancas = [
    { cep: '2' },
    { uf: 'SP' },
    { homologado: { vr: null } },
    { compraPorSistema: { jae: null } },
    { uf: 'RJ' },
  ].reduce((antes, parte) => semOQueJaVale(comAsMudancas(antes, { operadorasPorEmpresa: { alfa: parte } }), config), {})
  expect(mudancas).toEqual({ operadorasPorEmpresa: { alfa: { cep: '2', homologado: { vr: null } } } })
  // A key dropped from the changes still reads correctly, since the stored value shows through.
  expect(comAsMudancas(config, mudancas).operadorasPorEmpresa.alfa.uf).toBe('RJ')
})

test.each([
  [28, 28],
  [29, 1],
  [0, 1],
  ['7', 1],
  [Number.NaN, 1],
])('o dia do crédito %j vale %i', (dia, vale) => {
  // The cast lets the text '7' through the type to prove it is rejected at run time. The zero in
  // `avisoDiasUteis` has to survive, as it is a valid setting and not a missing one.
  const pedidoBeneficio = { creditoDiaPadrao: dia as number, avisoDiasUteis: 0 }
  expect(parametrosDoPedidoBeneficio({ pedidoBeneficio })).toMatchObject({ creditoDiaPadrao: vale, avisoDiasUteis: 0 })
})

test('o modo da falta guarda as últimas vinte escolhas', () => {
  let registro: FaltaDoPonto | undefined
  for (let i = 1; i <= 23; i++) registro = registroDoModoDaFalta(registro, 'pedido', { uid: 'u', nome: 'Ana' }, `${i}`)
  // After 23 choices, 22 are past ones and the 23rd is the current record. The last twenty of
  // those 22 are numbers 3 to 22, hence `i + 3`.
  expect(registro!.historico!.map(({ em }) => Number(em))).toEqual(Array.from({ length: 20 }, (_, i) => i + 3))
  expect(modoDaFaltaDoPonto({ beneficioFaltaDoPonto: registro })).toBe('pedido')
  expect(registroDoModoDaFalta(registro, 'pedido ', { uid: 'u', nome: 'Ana' }, '').modo).toBe('fechamento')
})
