/*
 * Plays out two departures dated 30 November against one shared test house, and checks that a
 * deduction entered after the month's payroll closed is taken once, by the settlement. The
 * top-level code closes November a single time, then the tests build on each other. The first
 * confirms both departures, the second reopens and closes that payroll again, and the third
 * readmits one of the two. They depend on that order, because the confirmed settlements and the
 * deductions stay in the same database.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { readmitirFicha } from '@/cadastro/saida/fichaDeColaborador'
import type { Mes } from '@/data/calendario/dias'
import { FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import type { Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { abrirCasa } from './paraTestes'

/* Dois saem a 30 de novembro com um dano por pagar: de um, o RH só o sabe depois de pagar a folha do mês; do outro, já o sabia. */

const { em, gravar, ler, banco, servidor, rotina, folha, aConferir, fecharFolha } = await abrirCasa('2026-12-03', 'RH')
const mudarFolha = noServidor<typeof import('@/folha/fechamento/servidor/mudarFechamento.funcao')>('mudarFechamento')
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
// Of the three, 'colega' never leaves, so the payroll still has someone ordinary in it when it is
// closed again.
for (const id of ['colega', 'sabido', 'tarde']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-06-01' })
}
// Written before the closing below, so November closes without 'sabido'. At that moment 'tarde'
// has no departure on record and is paid as usual.
await gravar('funcionarios/sabido', { desligamentoEm: '2026-11-30' })
const novembro = await fecharFolha('2026-11', 'e1', '2026-12-04')
em('2026-12-07')

const acertar = (funcionarioId: string) => congelarAcerto(banco, funcionarioId, { desligamento: '2026-11-30' })
/**
 * Resolves to the refusals alone, so an empty array means the entry was accepted. The id joins
 * person and month, as in 'tarde-2026-12', which keeps the refused November attempt apart from the
 * later one.
 */
async function lancar(funcionarioId: string, competencia: Mes, valorCentavos: number) {
  const pedido = { id: `${funcionarioId}-${competencia}`, funcionarioId, empresaId: 'e1', competencia, valorCentavos }
  return (await gravarLancamentos([{ ...pedido, natureza: 'descontoAvulso', descricao: 'Dano no portão' }])).recusas
}

test.each<[string, string, Mes]>([
  ['já paga com a pessoa', 'tarde', '2026-12'],
  ['fechada sem ela', 'sabido', '2027-01'],
])('com a folha do mês %s, o que se lança numa seguinte entra no termo, e só nele', async (_, quem, mes) => {
  // Frozen before anything is entered, so that the later subtraction isolates the effect of the
  // entry: the net falls by exactly 1200_00.
  const antes = await acertar(quem)
  expect(await lancar(quem, '2026-11', 1200_00)).toMatchObject([{ erro: expect.stringContaining('já está fechada') }])
  expect(await lancar(quem, mes, 1200_00)).toEqual([])
  const origem = await acertar(quem)
  expect(antes.liquidoCentavos - origem.liquidoCentavos).toBe(1200_00)
  // The settlement sent for confirmation is the second one, which already carries the deduction;
  // sending the first would leave the 1200_00 out.
  const pedido = { acao: 'confirmarDesligamento', funcionarioId: quem, origem, conferiuMesFechado: true } as const
  await pedirAoEsocial<typeof import('@/afastamentos/rescisao/servidor/confirmarDesligamento.acao')>(pedido)
  expect(await aConferir(mes, 'e1')).not.toHaveProperty('lancamento-de-quem-sai')
})

test('a folha com que o termo contou continua a ser de quem saiu, ainda que se feche outra vez', async () => {
  await mudarFolha({ id: novembro, acao: 'reabrir', motivo: 'faltou o prêmio da colega' })
  await fecharFolha('2026-11', 'e1', '2026-12-04')
  const { linhas } = (await lerComLinhas(banco, AMBIENTE_DE_TESTE, FOLHA_COM_LINHAS, novembro))!
  // By now both departures are confirmed, yet 'tarde' keeps the line because the first closing had
  // paid him, while 'sabido' stays out as before.
  expect(linhas.map(({ funcionarioId }) => funcionarioId)).toEqual(['colega', 'tarde'])
})

test('quem volta a ser admitido não torna a pagar o que já se descontou no termo', async () => {
  const admissao = '2026-12-14'
  em(admissao)
  await readmitirFicha({ fichaId: 'tarde', admissao, matricula: '77', salarioCentavos: 3000_00 })
  await servidor.gatilhos.esperar()
  await lancar('tarde', '2027-01', 100_00)
  // Gives one inner list of amounts for each payroll row the person has. [[]] therefore means
  // present with nothing entered, which differs from [], absent from the payroll.
  const descontos = async (mes: Mes) =>
    (await folha(mes, 'e1')).pessoas
      .filter(({ func }) => func.id === 'tarde')
      .map(({ r }) => r.lancamentos.map(({ valorCentavos }) => valorCentavos))
  // The 1200_00 entered for December does not come back after readmission, since the settlement
  // took it. The 100_00 entered afterwards for January does appear.
  expect([await descontos('2026-12'), await descontos('2027-01')]).toEqual([[[]], [[100_00]]])
  em('2026-12-15')
  await rotina('concluirSaidas')
  const termos = await ler<Rescisao>('rescisoes')
  // The default turns a missing field into null, so both forms count as unchanged. Two nulls also
  // show that there are exactly two settlements, one per departure.
  expect(termos.map(({ mudouDepois = null }) => mudouDepois)).toEqual([null, null])
})
