/*
 * Pays two months while nobody has said whether two sick leaves share one illness, then gives the
 * answer in November and checks which months get a reminder. The CASOS table pairs a way of
 * recording the leave with the matching way of answering, a sequence of answers and the expected
 * months. Order matters: the leaves must be processed before the payroll closes, and the answers
 * come after both payments.
 */
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Ocorrencia } from '@/afastamentos/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mudarDiasDeAusencia } from '@/data/gravacao/ausencias'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import type { RecadoDoMesFechado } from '@/folha/diferencas/tipos'
import { abrirCasa } from './paraTestes'

/*
 * Dez dias de cama em julho, e desde 5 de agosto outra vez. Só em novembro se diz se é a mesma doença: lembra-se o mês em que a
 * resposta muda o que se pagou, e mais nenhum.
 */

const { em, gravar, ler, fecharFolha, servidor } = await abrirCasa('2026-08-10', 'RH')

const escalaZerada = (pessoa: string, inicio: Dia, fim: Dia | null) =>
  lancarEscalaZerada(
    { acao: 'zerar', loteId: inicio, funcionarioIds: [pessoa], pedido: { inicio, fim, motivo: 'inss-doenca' } },
    async () => true,
  )
/**
 * Medical certificates are stored as days, so an open end needs a date: null becomes 20 August.
 * The grupoId, such as duda-2026-08-05, is what noAtestado later searches for.
 */
const atestado = (funcionarioId: string, de: Dia, ate: Dia | null) =>
  gravarDias(
    diasDoLancamento(
      { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de, ate: ate ?? '2026-08-20' },
      { funcionarioId, grupoId: `${funcionarioId}-${de}` },
    ),
  )
/**
 * The periodoId has to carry the same 5 August start that the test body records.
 */
const noPeriodo = async (pessoa: string, mesmaDoenca: boolean) => {
  await lancarEscalaZerada(
    { acao: 'responderDoenca', periodoId: `2026-08-05_${pessoa}`, mesmaDoenca },
    async () => true,
  )
  // Lets one answer take effect before the next, which matters for cida, who answers twice.
  await servidor.gatilhos.esperar()
}
const noAtestado = async (pessoa: string, mesmaDoenca: boolean) =>
  mudarDiasDeAusencia(
    (await ler<Ocorrencia>('ocorrencias')).filter(({ grupoId }) => grupoId === `${pessoa}-2026-08-05`),
    { mesmaDoenca },
  )

/**
 * August was paid without an answer. Saying false leaves nothing to remember, as with bia and
 * duda; true does, as with ana; and cida's true followed by false must cancel out.
 */
const CASOS = {
  ana: { lancar: escalaZerada, responder: noPeriodo, respostas: [true], lembrados: ['2026-08'] },
  bia: { lancar: escalaZerada, responder: noPeriodo, respostas: [false], lembrados: [] },
  cida: { lancar: escalaZerada, responder: noPeriodo, respostas: [true, false], lembrados: [] },
  duda: { lancar: atestado, responder: noAtestado, respostas: [false], lembrados: [] },
}

test('dito tarde se é a mesma doença, só se lembra o mês pago em que isso muda o que se deve', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  for (const [pessoa, { lancar }] of Object.entries(CASOS)) {
    const ficha = { nome: pessoa, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${pessoa}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2026-12-01' })
    await lancar(pessoa, '2026-07-01', '2026-07-10')
    await lancar(pessoa, '2026-08-05', null)
  }
  await servidor.gatilhos.esperar()
  // September is closed as well, so that a needless reminder for it would show up.
  for (const [mes, fechaEm, pagamentoEm] of [
    ['2026-08', '2026-09-02', '2026-09-04'],
    ['2026-09', '2026-10-02', '2026-10-05'],
  ] as const) {
    em(fechaEm)
    await fecharFolha(mes, 'e1', pagamentoEm)
  }

  em('2026-11-10')
  for (const [pessoa, { responder, respostas }] of Object.entries(CASOS))
    for (const mesmaDoenca of respostas) await responder(pessoa, mesmaDoenca)
  // noAtestado does not wait for the triggers itself, so duda's answer is awaited here.
  await servidor.gatilhos.esperar()

  // A record without ultimaMudancaEm does not count as a reminder.
  const recados = (await ler<RecadoDoMesFechado>('recados_do_mes_fechado')).filter(um => um.ultimaMudancaEm)
  const lembrados = (pessoa: string) =>
    recados.flatMap(({ funcionarioId, competencia }) => (funcionarioId === pessoa ? competencia : []))
  // The name is compared too, so that a failure tells whose months differ.
  for (const [pessoa, caso] of Object.entries(CASOS))
    expect([pessoa, lembrados(pessoa)]).toEqual([pessoa, caso.lembrados])
})
