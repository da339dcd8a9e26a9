/*
 * Tests the small decisions behind the field app's screens with plain data and no rendering: which
 * tabs fit the bar, which banner the day's escorts and routes produce, and which shift is running.
 * Every case passes in its own day or instant, so none depends on the clock of the machine. The
 * fixtures carry just the fields a case needs, and some are cast to the full type for that reason.
 */
import { expect, test } from 'vitest'
import type { ExecucaoVisita, RotaDeVisita } from '@/campo/visitar/visitaEstado'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { Batida } from '@/ponto/tipos'
import type { Escolta } from '@/rondas/escolta/tipos'
import { abasDaBarra } from './abasDaBarra'
import { faixaDaEscolta, faixaDaRota } from './inicio/faixas'
import { estaNoTurno, turnoDeAgora } from './posicao/turnoDeAgora'

const HOJE = '2026-11-30'

// Five keys fit whole. With six, four go to the bar and temMais turns true, and those chosen keep
// the order they had in the input: "b" and "c" drop out. In the last case minha-ronda takes the
// place of its group, though minha-rota comes earlier in the input.
test.each([
  ['cinco cabem', 'campo a b c d', 'campo a b c d', false],
  [
    'seis: o início, as preferidas e as primeiras',
    'a b campo mensagens c ponto-celular',
    'a campo mensagens ponto-celular',
    true,
  ],
  ['de um grupo só vai a primeira', 'campo a b minha-rota minha-ronda c', 'campo a b minha-ronda', true],
])('na barra, %s', (_, chaves, naBarra, temMais) => {
  const abas = abasDaBarra(chaves.split(' ').map(key => ({ key })))
  expect(abas).toEqual({ naBarra: naBarra.split(' ').map(key => ({ key })), temMais })
})

const escolta = (status: Escolta['status'], saidaPrevista = '') => ({
  status,
  saidaPrevista,
  codigo: status,
  clienteNome: 'Porto',
})

// In the last case the delivered escort wins although the planned one comes first in the list, so
// position does not decide.
test.each([
  ['sem missões', [], null],
  ['a de amanhã ainda não', [escolta('planejada', '2026-12-01T12:00:00Z')], null],
  // 23h de hoje em São Paulo.
  ['a desta noite', [escolta('planejada', '2026-12-01T02:00:00Z')], 'Escolta hoje — preparar a missão'],
  [
    'a que está na rua vem antes',
    [escolta('planejada', '2026-11-29T12:00:00Z'), escolta('entregue')],
    'Escolta entregue — fazer a volta',
  ],
])('a faixa da escolta: %s', (_, missoes, titulo) => expect(faixaDaEscolta(missoes, HOJE)?.titulo ?? null).toBe(titulo))

/**
 * Two stops each, which is where the "4 posto(s)" for two routes comes from.
 */
const rota = (id: string, horaInicio = '') =>
  ({ id, data: HOJE, diasSemana: [], horaInicio, paradas: [{}, {}] }) as unknown as RotaDeVisita
/**
 * outros is spread last, so a case can replace the start time or the visits set here.
 */
const feita = (rotaId: string, status: ExecucaoVisita['status'], outros: object = {}) =>
  ({ rotaId, status, data: HOJE, iniciadaEm: `${HOJE}T10:00:00Z`, visitas: [], ...outros }) as unknown as ExecucaoVisita

/**
 * A visit with arrival, summary and signature, passed to the runs that are expected to count as
 * done.
 */
const COMPLETA = {
  visitas: [
    {
      chegadaEm: `${HOJE}T11:00:00Z`,
      obrigacoes: [],
      resumo: 'Tudo em ordem',
      assinaturaResponsavel: { dataUrl: 'data:', nome: 'Ana' },
    },
  ],
}
const RECUSADA = { encerramento: { decisao: 'recusada' } }

// In the last case route "a" has two runs, from 15:00 and from 10:00. The later start wins, so the
// title speaks of the justified closing and not of the one awaiting approval.
test.each<[string, ExecucaoVisita[], string]>([
  ['uma feita e outra por começar', [feita('a', 'concluida', COMPLETA)], 'Você tem ROTA de visitas hoje!'],
  ['todas feitas', [feita('a', 'concluida', COMPLETA), feita('b', 'concluida', COMPLETA)], 'Rota de hoje concluída ✓'],
  [
    'recusada, e por isso em andamento',
    [feita('a', 'em_andamento', RECUSADA)],
    'Encerramento recusado — continue a rota',
  ],
  ['em andamento', [feita('a', 'em_andamento')], 'Rota em andamento — continuar'],
  ['esperando a base', [feita('b', 'aguardando_aprovacao')], 'Encerramento aguardando aprovação'],
  [
    'vale a última vez que se fez cada uma',
    [
      feita('a', 'encerrada_justificada', { iniciadaEm: `${HOJE}T15:00:00Z` }),
      feita('a', 'aguardando_aprovacao'),
      feita('b', 'concluida'),
    ],
    'Rota encerrada com justificativa',
  ],
])('a faixa da rota: %s', (_, execucoes, titulo) => {
  // Route "b" has no start time, so the expected start comes from "a", at 08:00.
  const faixa = faixaDaRota([rota('a', '08:00'), rota('b')], execucoes, HOJE, [])
  expect(faixa).toMatchObject({ titulo, apoio: '2 rota(s) · 4 posto(s) · início previsto 08:00' })
})

test('sem rota para hoje não há faixa; a dos postos que fecharam já não se cobra', () => {
  expect(faixaDaRota([{ ...rota('a'), data: '2026-12-01' }], [], HOJE, [])).toBeNull()
  const deDois = { ...rota('a'), paradas: ['p1', 'p2'].map(postoId => ({ postoId })) } as RotaDeVisita
  // Builds the banner with the given posts inactive. Closing p1 leaves one post to visit; closing
  // both leaves no route, and so no banner.
  const fechar = (...ids: string[]) =>
    faixaDaRota(
      [deDois],
      [],
      HOJE,
      ids.map(id => ({ id, nome: id, clienteId: 'c', status: 'Inativo' })),
    )
  expect(fechar('p1')?.apoio).toBe('1 rota(s) · 1 posto(s)')
  expect(fechar('p1', 'p2')).toBeNull()
})

test('o turno de ontem à noite corre até de manhã', () => {
  const noite: DiaDaEscala = {
    dia: '2026-11-29',
    tipo: 'trabalha',
    entrada: '19:00',
    saida: '07:00',
    viraODia: true,
    postoId: 'p',
    posto: 'Portaria',
    endereco: '',
    etiqueta: '',
    feriado: null,
  }
  // The -03:00 offset is written out, so the result is the same in any time zone the tests run in.
  // The date is the day after the one the shift belongs to.
  const as = (hora: string, dia = noite) => turnoDeAgora([dia], Date.parse(`${HOJE}T${hora}:00-03:00`))?.posto
  // The end is exclusive: 06:59 is still inside the shift and 07:00 is not. A day off yields no
  // shift even when it carries hours.
  expect([as('06:59'), as('07:00'), as('06:59', { ...noite, tipo: 'folga' })]).toEqual([
    'Portaria',
    undefined,
    undefined,
  ])

  // Quem bateu a saída foi para casa, até bater outra entrada.
  const batida = (tipo: Batida['tipo'], hora: string) => ({
    id: hora,
    funcionarioId: 'ana',
    tipo,
    data: new Date(`${HOJE}T${hora}:00-03:00`).toISOString(),
  })
  const batidas = [batida('Entrada', '00:30'), batida('Saída', '02:00'), batida('Entrada', '05:00')]
  const emServico = (hora: string) => estaNoTurno([noite], Date.parse(`${HOJE}T${hora}:00-03:00`), batidas)
  // Each punch counts from its own minute: out at 02:00, back in at 05:00. At 07:00 the answer is
  // false although the last punch is an entry, because the shift itself is over.
  expect(['01:59', '02:00', '04:59', '05:00', '07:00'].map(emServico)).toEqual([true, false, false, true, false])
})
