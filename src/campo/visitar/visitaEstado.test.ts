/*
 * Checks the rules of a visit and of its route as plain functions, with no server, screen or real
 * clock. Two visits serve as the base for most cases: vazia, where nothing was done, and inteira,
 * with its steps complete. Cases spread one of them and change the fields that matter, so an
 * expected value can be worked out from the hours in the fixtures. The groups follow a route from
 * what a post lacks, through leaving and returning and the choice of the next post, to closing.
 */
import { describe, expect, it } from 'vitest'
import {
  type ExecucaoVisita,
  execucaoCompleta,
  faltasDaVisita,
  iniciarOuRetomarVisita,
  momentoDaConclusao,
  montarVisitasDaRota,
  type ParadaDaRota,
  pedirEncerramento,
  podeEnviarRelatorio,
  proximaParada,
  resumoDasPendencias,
  rotaNoDia,
  saidaPercebida,
  situacaoDaExecucaoVisita,
  tempoEmTexto,
  tempoNoLocal,
  tempoSabido,
  textoDasFaltas,
  type VisitaAoPosto,
} from './visitaEstado'

/**
 * as('12:00') gives 2026-11-30T12:00:00.000Z, a Monday, which the weekly route test relies on.
 */
const as = (hora: string) => `2026-11-30T${hora}:00.000Z`
const parada = (postoId: string, ordem: number): ParadaDaRota => ({
  postoId,
  postoNome: postoId,
  clienteId: null,
  clienteNome: null,
  lat: 0,
  lng: 0,
  raioM: 100,
  ordem,
})
/**
 * Fractions chosen to show rounding in both directions: 12.4 becomes 12 and 8.6 becomes 9.
 */
const GEO = { distM: 12.4, precisaoM: 8.6 }

const pedido = { paradas: [parada('a', 1)], obrigacoes: ['Fachada', 'Livro'], checklistId: 'm', checklistNome: 'Ronda' }
const vazia = montarVisitasDaRota(pedido)[0]!
/**
 * Arrival at 12:00 and last step, the summary, at 12:40, with no departure. Changing these hours
 * changes the expected times further down.
 */
const inteira: VisitaAoPosto = {
  ...vazia,
  chegadaEm: as('12:00'),
  obrigacoes: vazia.obrigacoes.map(obrigacao => ({ ...obrigacao, feitaEm: as('12:10'), fotos: ['f'] })),
  checklist: { modeloId: 'm', nome: 'Ronda', execId: 'x', em: as('12:20') },
  resumo: 'Tudo em ordem',
  resumoEm: as('12:40'),
  assinaturaResponsavel: { nome: 'Ana', cargo: null, dataUrl: 'visitas/1', em: as('12:30') },
}
const execucao = (visitas: VisitaAoPosto[], outros: Partial<ExecucaoVisita> = {}) => ({
  status: 'em_andamento' as const,
  visitas,
  ...outros,
})

describe('o que falta num posto', () => {
  it('as visitas seguem a ordem da rota e levam o que ela pede', () => {
    // Given out of order on purpose, so the result shows sorting by ordem.
    const paradas = [parada('c', 3), parada('a', 1), parada('b', 2)]
    expect(montarVisitasDaRota({ ...pedido, paradas }).map(({ postoId }) => postoId)).toEqual(['a', 'b', 'c'])
    // A blank checklist id counts as no checklist, and the key is then absent; a blank name still
    // keeps the checklist, under a default name.
    expect(montarVisitasDaRota({ ...pedido, checklistId: '  ' })[0]).not.toHaveProperty('checklist')
    expect(montarVisitasDaRota({ ...pedido, checklistNome: ' ' })[0]?.checklist?.nome).toBe('Checklist da visita')
  })

  it('diz os passos pela ordem, também a quem ainda não chegou', () => {
    // Without a visit there is no list of duties to go through, so arrival is the one thing
    // reported; an empty visit lists arrival and each step after it.
    expect(faltasDaVisita(undefined)).toEqual([{ tipo: 'chegada', rotulo: 'não visitado' }])
    expect(faltasDaVisita(vazia).map(({ rotulo }) => rotulo)).toEqual([
      'não visitado',
      'Fachada',
      'Livro',
      'checklist "Ronda"',
      'resumo da visita',
      'assinatura do responsável',
    ])
    expect(faltasDaVisita(inteira)).toEqual([])
  })

  it.each([
    [vazia, 'posto não visitado'],
    [{ ...vazia, chegadaEm: as('12:00') }, 'checklist, 2 fotos obrigatórias, resumo e assinatura do responsável'],
    [{ ...inteira, obrigacoes: [vazia.obrigacoes[0]!] }, '1 foto obrigatória'],
    [inteira, ''],
  ])('em palavras: caso %#', (visita, frase) => {
    // Before arrival the sentence names just the unvisited post. After it, the two undone duties
    // are counted together as 2 photos.
    expect(textoDasFaltas(faltasDaVisita(visita))).toBe(frase)
    // The report can be sent exactly when there is nothing left to say.
    expect(podeEnviarRelatorio(visita).pode).toBe(!frase)
  })

  it('um registro estragado conta como por fazer, e não derruba quem o lê', () => {
    const estragada = { postoId: 'a', obrigacoes: [null], resumo: 5, chegadaEm: 'ontem' } as unknown as VisitaAoPosto
    // Of the three entries, the damaged one counts as one incomplete, unvisited post; the null
    // entry and the complete visit add nothing. The null duty is not counted as pending either.
    expect(resumoDasPendencias({ visitas: [estragada, null as never, inteira] })).toEqual({
      postosIncompletos: 1,
      naoVisitados: 1,
      obrigacoesPendentes: 0,
      semResumo: 1,
      semAssinatura: 1,
    })
    // A missing list must not pass for a finished route.
    expect(execucaoCompleta({ visitas: undefined as never })).toBe(false)
  })
})

describe('sair e voltar', () => {
  it('quem só passou começa de novo; quem deixou algo feito continua desde a primeira chegada', () => {
    const chegou = iniciarOuRetomarVisita(vazia, as('12:00'), GEO)!
    expect(chegou).toMatchObject({ chegadaEm: as('12:00'), chegadaGeo: { distM: 12, precisaoM: 9 }, saidaEm: null })
    // There is no departure yet, so there is nothing to resume and the result is null.
    expect(iniciarOuRetomarVisita(chegou, as('12:01'), GEO)).toBeNull()

    const saiu = { ...chegou, saidaEm: as('12:05') }
    // Nothing was done between 12:00 and 12:05, so that stay is filed as a passage and the arrival
    // moves to 13:00.
    expect(iniciarOuRetomarVisita(saiu, as('13:00'), GEO)).toMatchObject({
      chegadaEm: as('13:00'),
      idasEVindas: [{ chegouEm: as('12:00'), saiuEm: as('12:05'), voltouEm: as('13:00'), passagem: true }],
    })
    const comResumo = { ...saiu, resumo: 'Livro sem assinatura' }
    // One summary is enough to make the stay count: the arrival remains 12:00 and the absence is
    // not a passage.
    expect(iniciarOuRetomarVisita(comResumo, as('13:00'), GEO)).toMatchObject({
      chegadaEm: as('12:00'),
      idasEVindas: [{ passagem: false }],
    })
    // A complete visit does not reopen, even after a recorded departure.
    expect(iniciarOuRetomarVisita({ ...inteira, saidaEm: as('13:00') }, as('14:00'), GEO)).toBeNull()
  })

  it('só as vinte últimas saídas ficam', () => {
    const ida = { chegouEm: as('08:00'), saiuEm: as('08:01'), voltouEm: as('08:02'), passagem: true }
    // Twenty earlier absences plus the one closed now would be 21, so the oldest drops out and the
    // new one, with arrival at 12:00, stays last.
    const saiu = { ...vazia, chegadaEm: as('12:00'), saidaEm: as('12:05'), idasEVindas: Array(20).fill(ida) }
    const { idasEVindas } = iniciarOuRetomarVisita(saiu, as('13:00'), GEO)!
    expect(idasEVindas).toHaveLength(20)
    expect(idasEVindas?.at(-1)?.chegouEm).toBe(as('12:00'))
  })

  const fora = (saiuEm: string, voltouEm: string, passagem = false) => ({ chegouEm: '', saiuEm, voltouEm, passagem })
  // In the last case 12:00 to 13:00 is 60 min. The absence from 11:50 to 12:10 overlaps the stay
  // by 10 min and leaves 50; the one from 12:20 to 12:30 is a passage and takes nothing off.
  // Without a valid departure the count ends at the conclusion, 12:40, hence 40.
  it.each([
    ['até a saída', { ...inteira, saidaEm: as('13:00') }, { minutos: 60, ate: 'saida' }],
    ['sem saída, até concluir', inteira, { minutos: 40, ate: 'conclusao' }],
    ['uma saída antes da chegada não vale', { ...inteira, saidaEm: as('11:00') }, { minutos: 40, ate: 'conclusao' }],
    ['e sem concluir não há tempo', { ...vazia, chegadaEm: as('12:00'), saidaEm: as('11:00') }, null],
    [
      'vinte segundos são um minuto',
      { ...vazia, chegadaEm: as('12:00'), saidaEm: '2026-11-30T12:00:20Z' },
      { minutos: 1, ate: 'saida' },
    ],
    [
      'o tempo fora desconta-se só depois da chegada, e a passagem nunca',
      {
        ...inteira,
        saidaEm: as('13:00'),
        idasEVindas: [fora(as('11:50'), as('12:10')), fora(as('12:20'), as('12:30'), true)],
      },
      { minutos: 50, ate: 'saida' },
    ],
  ])('tempo no local: %s', (_, visita, tempo) => expect(tempoNoLocal(visita)).toEqual(tempo))

  it('conclui-se no último passo, e a saída depois de uma falha de sinal diz o intervalo', () => {
    // The summary at 12:40 is later than the signature at 12:30, so it sets the moment of
    // conclusion.
    expect(momentoDaConclusao(inteira)).toBe(as('12:40'))
    expect(momentoDaConclusao({ ...inteira, resumo: '' })).toBeNull()
    const saiu = { ...inteira, saidaEm: as('13:00') }
    // Three minutes between the last signal and the departure are not reported as a gap; fifteen
    // are.
    expect(saidaPercebida({ ...saiu, ultimoSinalNoLocalEm: as('12:57') })).toBeNull()
    expect(saidaPercebida({ ...saiu, ultimoSinalNoLocalEm: as('12:45') })).toEqual({
      ultimoNoLocal: as('12:45'),
      percebidaEm: as('13:00'),
      minutosSemSinal: 15,
    })
  })

  it('de quem só se percebeu depois que tinha saído, não se sabe quanto ficou, nem que tenha voltado', () => {
    // The last signal came one minute before the departure, so the 15 min are taken as measured.
    const medida = { ...inteira, chegadaEm: as('10:00'), saidaEm: as('10:15'), ultimoSinalNoLocalEm: as('10:14') }
    expect([tempoSabido(medida)?.minutos, tempoEmTexto(medida)]).toEqual([15, '15 min'])
    // Now the last signal is 76 min before the noted departure. The real one may lie anywhere
    // between, so 10:00 to 11:30 is just an upper limit, 1h30.
    const percebida = { ...medida, saidaEm: as('11:30') }
    expect([tempoSabido(percebida), tempoEmTexto(percebida)]).toEqual([null, 'até 1h30'])
    // The summary is emptied because a complete visit could not be resumed; the other steps keep
    // the arrival at 10:00.
    const voltou = iniciarOuRetomarVisita({ ...percebida, resumo: '' }, as('11:40'), GEO)!
    const saiu = { ...voltou, saidaEm: as('12:00'), ultimoSinalNoLocalEm: as('11:59') }
    // 10:00 to 12:00 less the 10 min away gives 1h50. It stays an upper limit although the second
    // departure was well observed, because the first was noticed late.
    expect([tempoSabido(saiu), tempoEmTexto(saiu)]).toEqual([null, 'até 1h50'])
  })
})

describe('para onde ir', () => {
  const paradas = [parada('a', 1), parada('b', 2), parada('c', 3)]
  // Visited and left unfinished: it remains pending, but the order moves on to b, the first post
  // not yet visited.
  const pelaMetade = { ...vazia, postoId: 'a', chegadaEm: as('12:00'), saidaEm: as('12:30') }
  const visitas = [pelaMetade, { ...vazia, postoId: 'b' }, { ...vazia, postoId: 'c' }]

  it('vale a escolha dele enquanto estiver por fazer; senão, a ordem', () => {
    expect(proximaParada(paradas, visitas, { postoId: 'c' })).toMatchObject({
      naOrdem: { postoId: 'b' },
      proxima: { postoId: 'c' },
      escolhida: true,
    })
    // with returns a copy, so visitas stays as it was. Once c is complete the choice of c lapses
    // and the order decides again.
    const feito = visitas.with(2, { ...inteira, postoId: 'c' })
    const semC = proximaParada(paradas, feito, { postoId: 'c' })
    expect(semC).toMatchObject({ proxima: { postoId: 'b' }, escolhida: false })
    expect(semC.pendentes.map(({ postoId }) => postoId)).toEqual(['a', 'b'])
  })

  it('a rota semanal vale a partir do seu dia; a outra, só nele', () => {
    const semanal = { data: '2026-11-30', diasSemana: [1] }
    // 23 November is the right weekday but before the start date; 1 December is a Tuesday; 30
    // November and 7 December are Mondays from the start on.
    expect(['2026-11-23', '2026-11-30', '2026-12-01', '2026-12-07'].map(dia => rotaNoDia(semanal, dia))).toEqual([
      false,
      true,
      false,
      true,
    ])
    // With no weekdays the route is tied to its own date, so a week later it does not apply.
    expect(rotaNoDia({ data: '2026-11-30', diasSemana: [] }, '2026-12-07')).toBe(false)
  })
})

describe('fechar a rota', () => {
  // A request valid as it stands, with spaces to be trimmed: the blank reason ends up null. Each
  // refused case alters the route or one of these fields.
  const dados = {
    motivo: ' ',
    justificativa: ' O posto estava fechado. ',
    porUid: 'u',
    porNome: 'Davi',
    agoraISO: as('18:00'),
  }

  // 'chuva forte' has 11 characters counting the space, one below the minimum of 12.
  it.each([
    [execucao([vazia], { status: 'concluida' }), {}, 'Esta rota não está em andamento.'],
    [execucao([inteira]), {}, 'A rota está completa — encerre como concluída.'],
    [
      execucao([vazia]),
      { justificativa: 'chuva forte' },
      'Escreva a justificativa (pelo menos 12 letras): a base precisa saber o que aconteceu.',
    ],
    [execucao([vazia]), { agoraISO: '' }, 'Relógio do aparelho ilegível.'],
  ])('não se pede: caso %#', (rota, muda, erro) => {
    expect(pedirEncerramento(rota, { ...dados, ...muda })).toEqual({ ok: false, erro })
  })

  it('o pedido novo guarda o recusado, e a situação segue a decisão', () => {
    const primeiro = pedirEncerramento(execucao([vazia]), dados)
    // Narrows the result to the accepted shape for the lines below, and shows the reason if the
    // request was refused.
    if (!primeiro.ok) throw new Error(primeiro.erro)
    expect(primeiro.patch).toMatchObject({
      status: 'aguardando_aprovacao',
      finalizadaEm: as('18:00'),
      encerramento: { decisao: 'pendente', motivo: null, justificativa: 'O posto estava fechado.', origem: 'app' },
      encerramentosAnteriores: [],
    })
    const recusado = { ...primeiro.patch.encerramento, decisao: 'recusada' as const }
    // A refused request leaves the route in progress again, with the decision kept in
    // encerramento; that is what makes the situation recusada.
    const devolvida = execucao([vazia], { encerramento: recusado })
    expect(situacaoDaExecucaoVisita(devolvida)).toBe('recusada')
    // The new request takes the place of the refused one, which moves to encerramentosAnteriores
    // instead of being lost.
    expect(pedirEncerramento(devolvida, dados)).toMatchObject({ patch: { encerramentosAnteriores: [recusado] } })
    // The status alone does not settle it: a concluded route with an unvisited post gets a
    // situation of its own.
    expect(situacaoDaExecucaoVisita(execucao([vazia, inteira], { status: 'concluida' }))).toBe(
      'concluida_sem_completar',
    )
    expect(situacaoDaExecucaoVisita(execucao([inteira], { status: 'concluida' }))).toBe('concluida')
  })
})
