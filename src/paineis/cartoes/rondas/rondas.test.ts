/*
 * Checks the rules behind the round cards with a fixed day and fixed clock times: which rounds are
 * late or left open, how supervision routes are worded and ordered, what the checklist list shows,
 * and when the next base window opens. The tests call the plain functions directly, without
 * rendering any card. Small builders make the records, so each case states only what differs.
 */
import { expect, test } from 'vitest'
import { lerExecucaoVisita, lerRotaDeVisita } from '@/campo/visitar/leitura'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { PeriodoZerado } from '@/escalas/tipos'
import type { ExecucaoRonda, Ronda } from '@/rondas/tipos'
import { proximoBaseamento } from './CartaoProximoBaseamento'
import { linhasDaSupervisao } from './linhasDaSupervisao'
import { linhasDosChecklists } from './linhasDosChecklists'
import { voltasFurando } from './voltasFurando'

const HOJE = '2026-03-10'
const JANELA = { id: 'j', inicio: '22:00', fim: '23:00', pontoIds: ['p'] }
/**
 * Writes the -03:00 offset out, so the instant does not depend on the machine's time zone:
 * as('10:00') is 13:00 UTC.
 */
const as = (hora: string, dia = HOJE) => Date.parse(`${dia}T${hora}:00-03:00`)

test('fura a volta que passou da hora e a que ninguém fechou, também a da noite de ontem', () => {
  // Without times of its own a round can only appear through an open execution, which keeps the
  // late and the open cases apart.
  const ronda = (id: string, mudancas: Partial<Ronda>) =>
    ({ id, nome: id, status: 'Ativo', duracaoMin: 60, horarios: [], ...mudancas }) as Ronda
  const iniciada = (rondaId: string, instante: number) =>
    ({
      id: `x-${rondaId}`,
      rondaId,
      data: '2026-03-09',
      iniciadaEm: new Date(instante).toISOString(),
      status: 'em_andamento',
    }) as ExecucaoRonda
  // At 10:00, 09:00 is 60 minutes late and already lost, while 09:55 is 5 minutes late and can be
  // saved. "muro", open since 23:00, has run 660 minutes. "base" opened at the same time but is of
  // the "permanencia" type and must not appear. "nova" has run 69 minutes against an expected 60,
  // still within the closing margin.
  const lista = voltasFurando(
    [
      ronda('pátio', { horarios: ['09:00', '09:55'] }),
      ronda('muro', {}),
      ronda('base', { tipo: 'permanencia' }),
      ronda('nova', {}),
    ],
    [
      iniciada('muro', as('23:00', '2026-03-09')),
      iniciada('base', as('23:00', '2026-03-09')),
      iniciada('nova', as('08:51')),
    ],
    as('10:00'),
  )
  // The order matters too: rounds not started come before the open ones.
  expect(lista.map(({ nome, situacao, minutos }) => [nome, situacao, minutos])).toEqual([
    ['pátio', 'passou', 60],
    ['pátio', 'na-hora', 5],
    ['muro', 'aberta', 660],
  ])
})

test('a rota que não saiu na hora sobe, e do posto a que ele ainda não foi não se cobra nada', () => {
  const rota = (id: string, horaInicio: string) =>
    lerRotaDeVisita(
      {
        supervisorNome: id,
        horaInicio,
        data: HOJE,
        paradas: ['p1', 'p2'].map(postoId => ({ postoId, lat: 0, lng: 0 })),
        diasSemana: [],
      },
      id,
    )
  // p1 was reached and has a summary, but no signature and no photo for its one obligation; p2 was
  // not reached. A running route should therefore complain about p1 alone.
  const execucao = (rotaId: string, data: string, status: string) =>
    lerExecucaoVisita(
      {
        rotaId,
        data,
        status,
        supervisorNome: rotaId,
        iniciadaEm: `${data}T11:00:00Z`,
        visitas: [
          { postoId: 'p1', chegadaEm: `${data}T11:10:00Z`, obrigacoes: [{ nome: 'fachada' }], resumo: 'tudo bem' },
          { postoId: 'p2', chegadaEm: null, obrigacoes: [] },
        ],
      },
      `${rotaId} ${data}`,
    )
  // The varying parts are the clock, the company filter and the ids of closed posts; by default
  // every post is in view and none is closed.
  const linhas = (hora: string, naEmpresa = () => true, ...fechados: string[]) =>
    linhasDaSupervisao({
      postos: fechados.map(id => ({ id, nome: id, clienteId: 'c', status: 'Inativo' })),
      rotas: [
        rota('Ana', '08:00'),
        rota('Bia', '07:00'),
        // Em férias, afastado e morto há meses.
        ...['Gil', 'Hugo', 'Ivo'].map(nome => ({ ...rota(nome, '07:00'), supervisorId: nome })),
      ],
      ausencias: {
        ocorrencias: [],
        ferias: [{ funcionarioId: 'Gil', inicio: HOJE, fim: HOJE, status: 'Programada' }],
        funcionarios: [{ id: 'Gil' }, { id: 'Hugo' }, { id: 'Ivo', status: 'Desligado', desligamentoEm: '2026-01-08' }],
        lotacoes: [
          {
            id: 'h',
            funcionarioId: 'Hugo',
            postoId: 'p1',
            status: 'Ativo',
            escalaZerada: [{ id: 'z', inicio: '2026-02-01', motivo: 'inss-doenca' } as PeriodoZerado],
          },
        ],
      },
      execucoes: [
        execucao('Bia', HOJE, 'em_andamento'),
        execucao('Caio', '2026-03-09', 'em_andamento'),
        execucao('Davi', '2026-03-09', 'concluida'),
        // O plano da rota foi apagado com ela em andamento, e a outra começou em dois telefones.
        execucao('Eva', HOJE, 'em_andamento'),
        { ...execucao('Bia', HOJE, 'em_andamento'), id: 'outro telefone', supervisorNome: 'Fabi' },
      ],
      hoje: HOJE,
      agora: as(hora),
      naEmpresa,
    })
  // 0/2 because p1 is incomplete and p2 unvisited, yet just one signature is charged: p2 adds
  // nothing while the route is running.
  const correndo = 'Em andamento · 0/2 postos · 1 sem assinatura · 1 foto obrigatória faltando'
  // Ana is one minute late and shares the first weight with the three who are away, so names
  // decide among them; the running routes follow, also by name. Davi finished yesterday and does
  // not appear, while Caio, still running since yesterday, does.
  expect(linhas('08:01').map(({ supervisor, texto, tom }) => [supervisor, texto, tom])).toEqual([
    ['Ana', 'Não iniciada · prevista às 08:00 · 2 postos', 'ruim'],
    ...['Gil', 'Hugo', 'Ivo'].map(nome => [nome, 'Fora hoje: passe a rota a outra pessoa · 2 postos', 'atencao']),
    ['Bia', correndo, 'atencao'],
    ['Caio', `${correndo} · começou ontem`, 'atencao'],
    ['Eva', correndo, 'atencao'],
    ['Fabi', correndo, 'atencao'],
  ])
  // At exactly 08:00 Ana is not late yet, so her weight moves her behind the running routes to the
  // last place.
  expect(linhas('08:00').at(-1)).toMatchObject({ supervisor: 'Ana', tom: 'neutro' })
  // When none of a route's posts belongs to the company in view, the route disappears, started or
  // not.
  expect(linhas('08:01', () => false)).toEqual([])
  // A que só leva a postos que fecharam já não se cobra de ninguém.
  expect(linhas('08:01', () => true, 'p1', 'p2').map(({ supervisor }) => supervisor)).toEqual([
    'Bia',
    'Caio',
    'Eva',
    'Fabi',
  ])
})

test('do checklist se mostra o que falta, com a correção atrasada logo depois do que passou da hora', () => {
  // A single empty item is enough for a model to count as having items; the cast spares the fields
  // these cases do not use.
  const modelo = (id: string, horaLimite: string, mais = {}) =>
    ({ id, nome: id, horaLimite, itens: [{}], criadoEm: '2026-01-01', status: 'Ativo', ...mais }) as never
  const acao = (id: string, prazo: string) => ({ id, itemNome: id, postoNome: 'Sede', prazo, status: 'aberta' })
  // "da visita" and "vazio" are discarded, leaving three expected. At 10:00 "cedo" is past its
  // 08:00 limit, "tarde" has until 18:00, and "feito" was done at 11:00 UTC, 08:00 local, before
  // its 09:00 limit.
  const lidos = linhasDosChecklists({
    modelos: [
      modelo('tarde', '18:00'),
      modelo('cedo', '08:00'),
      modelo('feito', '09:00'),
      modelo('da visita', '', { paraVisita: true }),
      modelo('vazio', '', { itens: [] }),
    ],
    execucoes: [{ checklistId: 'feito', data: HOJE, em: `${HOJE}T11:00:00Z` } as never],
    acoes: [acao('extintor', '2026-03-09'), acao('porta', HOJE)],
    hoje: HOJE,
    agora: as('10:00'),
    naEmpresa: () => true,
  })
  // "porta" is due today and so is not overdue; only "extintor", due the day before, counts as a
  // late correction.
  expect(lidos).toMatchObject({ previstos: 3, feitos: 1, correcoesAtrasadas: 1 })
  // "feito" is missing because it was done on time, and the correction sits between the expired
  // and the pending checklist.
  expect(lidos.linhas.map(({ nome, texto }) => `${nome}: ${texto}`)).toEqual([
    'cedo: passou da hora (08:00)',
    'Correção atrasada: extintor: Sede · prazo era 09/03/2026',
    'tarde: a fazer até 18:00',
  ])
})

// Each row gives the end of the test name, the changes to a round with a 22:00 to 23:00 window,
// and the day the next window should open, or undefined for none.
test.each<[string, Partial<Ronda>, string | undefined]>([
  ['hoje à noite', {}, HOJE],
  ['amanhã, se hoje não se espera ninguém no posto', { semServico: [{ de: HOJE, ate: HOJE }] }, '2026-03-11'],
  ['em dia nenhum, no posto que fechou', { semServico: [{ de: HOJE, ate: '9999-12-31' }] }, undefined],
  ['em dia nenhum, com a janela desligada', { janelasBase: [{ ...JANELA, ativa: false }] }, undefined],
])('o próximo baseamento abre %s', (_, mudancas, dia) => {
  // The changes are spread last, so a row that brings its own janelasBase replaces the default
  // window.
  const ronda = { id: 'r', nome: 'Base', tipo: 'permanencia', janelasBase: [JANELA], ...mudancas } as Ronda
  const proximo = proximoBaseamento(ronda, as('10:00'))
  expect(proximo && diaNoFuso(proximo.emMs)).toBe(dia)
  // From 10:00 to 22:00 is 12 hours, or 720 minutes; the next day makes it 36 hours, or 2160. With
  // no expected day the && yields undefined, matching the optional access on the left.
  expect(proximo?.faltamMin).toBe(dia && (dia === HOJE ? 12 : 36) * 60)
})
