/*
 * Checks the visit report from its data to the paper: steps, timeline, time block and bar,
 * escaping, the summaries by post and by supervisor, the state of a sending, and the history. Two
 * visits are shared and varied by spreading: `vazia`, not started, and `completa`, with its steps
 * done between 12:00 and 12:40 UTC. Changing the times or steps of either one moves expected
 * numbers in several tests.
 */
import { expect, test } from 'vitest'
import { montarVisitasDaRota, type VisitaAoPosto } from '../../visitar/visitaEstado'
import { relatorioDaVisitaNoPosto } from './papelDaVisita'
import { blocoDosPassos, blocoDoTempo } from './tempoNoPapel'
import {
  linhaDoTempoDaVisita,
  passosDaVisitaNoPosto,
  resumoPorPosto,
  resumoPorSupervisor,
  rotuloDaVisitaNoPosto,
  situacaoDoEnvio,
} from './visitaPostoRelatorio'
import { historicoDoPosto } from './visitaRelatorio'

const DIA = '2026-11-10'
/** Às doze horas UTC são nove em São Paulo. */
const as = (horaEMinuto: string) => `${DIA}T${horaEMinuto}:00.000Z`

/**
 * Made by the real builder instead of by hand, so the visit has the shape a route gives it before
 * anyone arrives.
 */
const [vazia] = montarVisitasDaRota({
  obrigacoes: ['Fachada', 'Livro'],
  checklistId: 'm1',
  checklistNome: 'Supervisão',
  paradas: [
    { postoId: 'p1', postoNome: 'Portaria', clienteId: null, clienteNome: null, lat: 0, lng: 0, raioM: 1, ordem: 1 },
  ],
})

/**
 * Lasts 40 minutes, with the last signal one minute before the exit, so the exit counts as
 * measured. The checklist, the answer, the summary and the signature have rising times, which
 * makes the signature at 12:20 the moment of conclusion.
 */
const completa: VisitaAoPosto = {
  ...vazia!,
  chegadaEm: as('12:00'),
  chegadaGeo: { distM: 12, precisaoM: 8 },
  saidaEm: as('12:40'),
  ultimoSinalNoLocalEm: as('12:39'),
  obrigacoes: [
    { nome: 'Fachada', feitaEm: as('12:02'), fotoUrl: null, fotos: ['a.jpg', 'b.jpg'] },
    { nome: 'Livro', feitaEm: as('12:03'), fotoUrl: null, fotos: [] },
  ],
  checklist: {
    modeloId: 'm1',
    nome: 'Supervisão',
    execId: 'e1',
    em: as('12:10'),
    pct: 92,
    naoConformes: 1,
    pontos: ['Rádio'],
  },
  ocorrencia: { resposta: 'nao', em: as('12:12') },
  resumo: 'Tudo <b>certo</b>.',
  resumoEm: as('12:15'),
  assinaturaResponsavel: { nome: 'Cláudia', cargo: 'Síndica', dataUrl: 'a.jpg', em: as('12:20') },
}

test('os passos de uma visita, feitos e por fazer', () => {
  // Flattens each step to one line, with a plus for done and a minus for missing, so a failure
  // shows id, state and detail together.
  const resumo = (visita: VisitaAoPosto) =>
    passosDaVisitaNoPosto(visita).map(({ id, feito, detalhe }) => `${feito ? '+' : '-'}${id}: ${detalhe}`)
  expect(resumo(completa)).toEqual([
    '+checklist: 92% · 1 ponto de atenção',
    '+fotos: 2 de 2',
    '+ocorrencia: não houve',
    '+resumo: escrito',
    '+assinatura: Cláudia',
  ])
  // With no checklist and no obligations, those two steps vanish instead of counting as missing. A
  // recorded observation alone does not settle the occurrence step, which still waits for the
  // answer.
  const achado = { texto: 'Rádio mudo', fotoUrl: null, fotos: [], em: as('12:05') }
  expect(resumo({ ...vazia!, checklist: undefined, obrigacoes: [], observacoes: [achado] })).toEqual([
    '-ocorrencia: 1 registrada — confirme',
    '-resumo: o que foi feito no posto',
    '-assinatura: quem recebeu a visita',
  ])
})

// The total changes with the case. An unanswered question is dropped from a complete visit, giving
// 4 of 4; a recorded occurrence counts it as done, giving 5 of 5; and an empty summary makes the
// visit incomplete, so the question is missing too and the score is 3 of 5.
test.each([
  ['completa, sem resposta', { ocorrencia: undefined }, '4 de 4 passos feitos — visita completa'],
  [
    'completa, com uma ocorrência registrada',
    { ocorrencia: undefined, observacoes: [{ texto: 'Rádio mudo', fotoUrl: null, fotos: [], em: as('12:05') }] },
    '5 de 5 passos feitos — visita completa',
  ],
  ['por acabar', { ocorrencia: undefined, resumo: '' }, '3 de 5 passos feitos — faltou: Ocorrência, Resumo'],
])('no papel, a pergunta da ocorrência só falta a uma visita que não está completa: %s', (_, resto, diz) => {
  // `semEtiquetas` is a constant declared further down; that works because this callback runs
  // after the whole module has been evaluated.
  expect(semEtiquetas(blocoDosPassos({ ...completa, ...resto }))).toContain(diz)
})

test('a linha do tempo fica em ordem, com as idas e voltas', () => {
  // The entry marked `passagem` gives a single event and no return, while the other gives both an
  // exit and a return. The conclusion has the same instant as the signature, 12:20, and must still
  // come after it. The summary has a time but no line of its own.
  const eventos = linhaDoTempoDaVisita({
    ...completa,
    idasEVindas: [
      { chegouEm: as('11:00'), saiuEm: as('11:05'), voltouEm: as('12:00'), passagem: true },
      { chegouEm: as('12:00'), saiuEm: as('12:04'), voltouEm: as('12:08'), passagem: false },
    ],
  })
  expect(eventos.map(({ texto }) => texto)).toEqual([
    'Passagem pelo local, sem iniciar a visita',
    'Início da visita no local',
    'Fachada — 2 fotos',
    'Livro',
    'Saiu do local com a visita em andamento',
    'Voltou ao local e retomou a visita',
    'Checklist "Supervisão": 92% · 1 ponto de atenção',
    'Sem ocorrência no posto (resposta do supervisor)',
    'Assinatura do responsável no local: Cláudia (Síndica)',
    'Visita concluída — todos os passos feitos',
    'Saída do local',
  ])
})

/**
 * Tags become a separator before they become a space, so words from neighbouring elements do not
 * run together. The last replacement folds line breaks and indentation, so the expected phrases
 * can be written on one line.
 */
const semEtiquetas = (html: string) =>
  html
    .replace(/<[^>]+>/g, '|')
    .replace(/\|+/g, ' ')
    .replace(/\s+/g, ' ')

/**
 * Moves the last signal back to 12:25, 15 minutes before the exit, which is enough for the exit to
 * count as noticed and no longer as measured.
 */
const PERCEBIDA = { ...completa, ultimoSinalNoLocalEm: as('12:25') }

// Each row gives the visit, the minimum, a phrase that must appear and one that must not. Out of
// 40 minutes, a gap of 10 still proves the 30 required, while a gap of 20 proves 20, so the paper
// may not speak of the minimum at all. The 09:25 in the noticed exit is 12:25 UTC in São Paulo
// time.
test.each([
  ['cumprido', completa, 30, 'O tempo mínimo combinado (30 min) foi cumprido.', 'abaixo do mínimo'],
  [
    'cumprido sem a falha',
    { ...completa, semSinalMin: 10 },
    30,
    'O tempo mínimo combinado (30 min) foi cumprido.',
    'pode ter sido',
  ],
  [
    'só com a falha',
    { ...completa, semSinalMin: 20 },
    30,
    'o celular ficou 20 min sem mandar posição; esse tempo não está provado.',
    'mínimo combinado',
  ],
  ['abaixo', completa, 60, 'Permanência abaixo do mínimo combinado (60 min): 40 min no local.', 'foi cumprido'],
  ['saída percebida', PERCEBIDA, 30, 'sem mandar posição depois da última confirmada no local (09:25)', 'foi cumprido'],
  ['não iniciada', vazia!, 30, 'Davi ainda não iniciou a visita a este posto.', 'sem sinal'],
])('o tempo no local: %s', (_, visita, permanenciaMinimaMin, diz, naoDiz) => {
  const html = blocoDoTempo({ visita, data: DIA, supervisorNome: 'Davi', permanenciaMinimaMin })
  expect(semEtiquetas(html)).toContain(diz)
  expect(semEtiquetas(html)).not.toContain(naoDiz)
})

// From 12:00 to 12:40, the last position at 12:25 falls at 25/40, the conclusion at 20/40, and the
// 15 minutes left over make 37.5%. No minimum is passed, so the optional field is covered as well.
test('a barra acaba na última posição no local, e o resto é sem sinal', () => {
  const html = blocoDoTempo({ visita: PERCEBIDA, data: DIA, supervisorNome: 'Davi' })
  expect(html).toContain('class="vp-local" style="left:0.0%;width:62.5%"')
  expect(html).toContain('class="vp-passos" style="left:0.0%;width:50.0%"')
  expect(html).toContain('class="vp-sem-sinal" style="left:62.5%;width:37.5%"')
  expect(blocoDosPassos(vazia!)).toBe('')
})

test('o papel escapa o que se escreveu e mostra tudo o que recebe', () => {
  // The summary and the post's name carry markup on purpose. `fotos` has an address for one of the
  // two pictures of the first obligation, and the post is second in the order of stops, which
  // gives '2º de 2 postos'.
  const html = relatorioDaVisitaNoPosto({
    exec: { data: DIA, supervisorNome: 'Davi', visitas: [completa] },
    postoId: 'p1',
    postoNome: 'Portaria <1>',
    ordemDosPostos: ['p0', 'p1'],
    cliente: { nome: 'Condomínio', contatoNome: 'Ana', telefone: '21 99' },
    postoEndereco: 'Niterói',
    marca: { empresa: 'Atalaia' },
    checklist: null,
    fotos: { 'a.jpg': 'data:image/png;base64,AA' },
    historico: [{ data: '2026-11-03', supervisorNome: 'Rui', minutos: 25, pct: 80, ocorrencias: 2, texto: 'Antes.' }],
    link: 'https://atalaia.example/r/1',
    kmAteOLocal: 4.2,
  })
  expect(html).toContain('Tudo &lt;b&gt;certo&lt;/b&gt;.')
  expect(html).toContain('Portaria &lt;1&gt;')
  const texto = semEtiquetas(html)
  // Looked for in the text without tags. The history date goes in as year-month-day and comes out
  // as day/month/year, and 4.2 km comes out with a decimal comma.
  for (const parte of [
    '2º de 2 postos',
    'Ana · 21 99',
    'Niterói',
    '4,2 km',
    'atalaia.example/r/1',
    '03/11/2026',
    'Antes.',
  ])
    expect(texto).toContain(parte)
  // A segunda foto da fachada ainda não chegou.
  expect(texto).toContain('a foto ainda está chegando')
})

// Posts with no complete visit come first, then those whose last complete one is oldest. The visit
// to 'fora' is ignored because that post is not in the list, and the visit that never started
// gives D a count of 0.
test('os postos que mais precisam de visita vêm primeiro', () => {
  const postos = ['A', 'B', 'C', 'D'].map(nome => ({ id: nome, nome, clienteId: 'c' }))
  const em = (postoId: string, visita = completa) => ({ ...visita, postoId })
  // Emptying the summary is enough to make the visit incomplete, although it has an exit and a
  // signature.
  const metade = { ...completa, resumo: '' }
  const linhas = resumoPorPosto(postos, [
    { data: '2026-11-08', visitas: [em('A'), em('B', metade), em('fora')] },
    { data: '2026-11-02', visitas: [em('C'), em('A'), em('D', vazia!)] },
  ])
  expect(
    linhas.map(({ postoId, ultimaCompleta, visitas, completas }) => [postoId, ultimaCompleta, visitas, completas]),
  ).toEqual([
    ['B', null, 1, 0],
    ['D', null, 0, 0],
    ['C', '2026-11-02', 1, 1],
    ['A', '2026-11-08', 2, 2],
  ])
  expect(rotuloDaVisitaNoPosto(metade)).toBe('saiu sem completar')
})

// The order goes by the share completed, 3 of 3 against 2 of 4. Two routes of the same supervisor
// are added together. The agreed minimum is 45 minutes and each complete visit lasts 40, so all of
// those count in `relampagos`, while the visits not started do not.
test('dos supervisores, quem completa 3 de 3 vem antes de quem completa 2 de 4', () => {
  const rota = (supervisorId: string, visitas: VisitaAoPosto[]) => ({
    supervisorId,
    supervisorNome: supervisorId,
    permanenciaMinMin: 45,
    visitas,
  })
  const execucoes = [
    rota('ana', [completa, completa, vazia!, vazia!]),
    rota('rui', [completa, completa]),
    rota('rui', [completa]),
  ]
  expect(resumoPorSupervisor(execucoes)).toMatchObject([
    { nome: 'rui', postos: 3, completos: 3, relampagos: 3, minutosMedios: 40, notaMedia: 92 },
    { nome: 'ana', postos: 4, completos: 2, relampagos: 2 },
  ])
})

/**
 * A fixed clock passed to `situacaoDoEnvio`, so the ages of 9 and 11 minutes do not depend on when
 * the test runs.
 */
const AGORA = Date.parse(as('15:00'))
const ultimo = { ok: false, erro: '', em: '', origem: 'manual' as const, porNome: '', paraMascarado: '' }
// The two reservations stand on either side of the waiting limit: at 9 minutes the sending is
// still under way, at 11 it has failed. In the last row an old reservation does not undo a sending
// that went out.
test.each([
  ['sem registro', null, 'nenhum', ''],
  ['sem motivo', { ultimo }, 'falhou', 'o e-mail não saiu'],
  ['tomado há 9 minutos', { auto: { reservadoEm: as('14:51') } }, 'enviando', ''],
  [
    'tomado há 11 minutos',
    { auto: { reservadoEm: as('14:49') } },
    'falhou',
    'o envio automático não terminou — mande pelo botão',
  ],
  ['saiu', { ultimo: { ...ultimo, ok: true }, auto: { reservadoEm: as('14:49') } }, 'enviado', ''],
])('o envio de um relatório: %s', (_, envio, situacao, erro) =>
  expect(situacaoDoEnvio(envio, AGORA)).toEqual({ situacao, erro }),
)

// Of the eight plain records, day 10 is the visit itself and day 11 comes later. Day 7 belongs to
// another client and day 8 has no summary. Days 1 to 6 remain, and the limit of five, newest
// first, drops day 1.
test('o histórico é do mesmo cliente, de antes da visita, e tem cinco linhas', () => {
  const envio = (dia: number, resto = {}) => ({
    id: `e${dia}`,
    execId: `v${dia}`,
    postoId: 'p1',
    clienteId: 'c1',
    supervisorId: 'f1',
    resumo: {
      data: `2026-11-${String(dia).padStart(2, '0')}`,
      supervisorNome: '',
      minutos: 1,
      pct: 1,
      ocorrencias: 0,
      texto: '',
    },
    ...resto,
  })
  const envios = [1, 2, 3, 4, 5, 6, 10, 11].map(dia => envio(dia))
  const historico = historicoDoPosto([...envios, envio(7, { clienteId: 'c2' }), envio(8, { resumo: null })], {
    execId: 'v10',
    data: DIA,
    clienteId: 'c1',
  })
  // The last two characters of the date are the day, enough to check both the choice and the
  // order.
  expect(historico.map(({ data }) => data.slice(-2))).toEqual(['06', '05', '04', '03', '02'])
})
