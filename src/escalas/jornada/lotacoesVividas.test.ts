/*
 * Checks how one employee's posts are rebuilt from a current record plus its history, by asking on
 * five sample days which posts were held. The small builders make records for the same person, and
 * the table cases go through `lotadosNoDia`, `lotacaoDoMes` and, where it gives an answer,
 * `postoPorDia`, so that the views must agree on one history. The later tests cover what the table
 * cannot express: lists that must not be doubled, time without a post, two posts at once, and a
 * record closed and reopened.
 */
import { Instante } from '@nuvem/comum/valores'
import { expect, test } from 'vitest'
import type { Dia } from '@/data/calendario/dias'
import type { Lotacao } from '../tipos'
import { lotacaoDoMes, postoPorDia } from './lotacaoNoPeriodo'
import { lotacoesVividas, lotadosNoDia } from './lotacoesVividas'

/**
 * At 15:00 UTC the calendar date is the same in zones from UTC-12 to UTC+8, so the day given is
 * the day read.
 */
const criada = (dia: Dia) => Instante.deData(new Date(`${dia}T15:00:00.000Z`))
/**
 * The closing day is already a day out of the post: closed on 2026-12-02, `doca` no longer counts
 * on that date.
 */
const encerrada = (dia: Dia): Partial<Lotacao> => ({
  status: 'Inativo',
  alteracaoDaEscala: { porUid: 'u', porNome: 'RH', em: `${dia}T15:00:00.000Z` },
})
/**
 * Each date is the last day in the old post, and the pairs run oldest first. With `banco` until
 * 11-14 and `doca` until 12-01, `doca` starts on 11-15 and the current post on 12-02.
 */
const foiDo = (...passado: [posto: string, ate: Dia][]) => ({
  anteriores: passado.map(([valor, ate]) => ({ campo: 'postoId', ate, valor })),
})
/**
 * `resto` is spread last, so it overrides any default, `criadoEm` included. The id is the post's
 * name, so two records in one list need different posts.
 */
const lotada = (postoId: string, resto?: Partial<Lotacao>): Lotacao => ({
  id: postoId,
  funcionarioId: 'ana',
  postoId,
  status: 'Ativo',
  criadoEm: criada('2026-01-05'),
  ...resto,
})

/**
 * 11-30 and 12-02 sit on either side of a change whose last old day is 12-01; the other days fall
 * before, between and after the changes in the cases.
 */
const DIAS = ['2026-11-10', '2026-11-20', '2026-11-30', '2026-12-02', '2026-12-20']

// O posto de cada um dos dias acima, e o que vale por novembro inteiro.
test.each<[string, Lotacao[], string, string | undefined]>([
  ['ninguém mudou', [lotada('loja')], 'loja loja loja loja loja', 'loja'],
  ['mudada depois do mês', [lotada('loja', foiDo(['banco', '2026-12-01']))], 'banco banco banco loja loja', 'banco'],
  [
    'mudada duas vezes',
    [lotada('loja', foiDo(['banco', '2026-11-14'], ['doca', '2026-12-01']))],
    'banco doca doca loja loja',
    'doca',
  ],
  [
    'de exemplo, gravada no dia do exemplo',
    [lotada('loja', { ...foiDo(['banco', '2026-12-01']), demo: true, criadoEm: criada('2026-12-28') })],
    'banco banco banco loja loja',
    'banco',
  ],
  [
    'mudada com data de antes de a lotação existir',
    [
      lotada('doca', encerrada('2026-11-25')),
      lotada('loja', { ...foiDo(['banco', '2026-11-14']), criadoEm: criada('2026-11-25') }),
    ],
    'doca doca loja loja loja',
    'loja',
  ],
  [
    'a primeira da pessoa, cadastrada com ela já no posto, e mudada com data de antes disso',
    [lotada('loja', { ...foiDo(['banco', '2026-11-14']), criadoEm: criada('2026-12-01') })],
    'banco loja loja loja loja',
    'loja',
  ],
  [
    'mudada e, depois, tirada do posto',
    [lotada('loja', { ...foiDo(['banco', '2026-11-14']), ...encerrada('2026-12-10') })],
    'banco loja loja loja -',
    'loja',
  ],
  [
    'reaberta depois de outra, e mudada ainda depois',
    [
      lotada('loja', {
        ...foiDo(['banco', '2026-12-15']),
        encerradaEntre: [{ de: '2026-11-15', ate: '2026-12-01' }],
      }),
      lotada('doca', { ...encerrada('2026-12-02'), criadoEm: criada('2026-11-15') }),
    ],
    'banco doca doca banco loja',
    'doca',
  ],
  [
    'já encerrada quando alguém lhe trocou o posto',
    [lotada('loja', { ...foiDo(['banco', '2026-12-15']), ...encerrada('2026-11-15') })],
    'loja - - - -',
    'loja',
  ],
])('%s', (_, lotacoes, esperados, noMes) => {
  // Taken from the split list, because a post the person has left appears only in the history of
  // the original record.
  const postos = [...new Set(lotacoesVividas(lotacoes).map(({ postoId }) => postoId))]
  const noDia = (dia: Dia) => postos.filter(postoId => lotadosNoDia(lotacoes, postoId, dia).length)
  // Two posts on one day would print as `banco+loja`, so a single name also proves that the
  // stretches do not overlap.
  expect(DIAS.map(dia => noDia(dia).join('+') || '-').join(' ')).toBe(esperados)
  // A month with several posts answers with the last one held in it: `banco` until 11-14 and then
  // `doca` gives `doca` for November.
  expect(lotacaoDoMes(lotacoes, { id: 'ana' }, '2026-11')?.postoId).toBe(noMes)
  // When this returns nothing, the comparison below is skipped. The text `replace` changes just
  // the first match, so `banco loja loja loja -` is expected as `loja` through 12-20.
  const porDia = postoPorDia(lotacoes, { id: 'ana' }, '2026-12-31')
  // O ponto e a folha de quem está sem posto seguem o último.
  if (porDia) expect(DIAS.map(porDia).join(' ')).toBe(esperados.replace('loja -', 'loja loja'))
})

test('a presença lançada e a folga trocada contam uma vez só, e a jornada é a de cada dia', () => {
  const presenca = { inicio: '2026-11-02', fim: '2026-11-06' }
  const trocada = { data: '2026-11-12', trabalha: false }
  const lotacao = lotada('loja', {
    ...foiDo(['banco', '2026-11-20']),
    tipoJornada: '5x2',
    jornadasAnteriores: [{ ate: '2026-11-09', tipoJornada: '12x36' }],
    registroExterno: [presenca],
    diasAjustados: [trocada],
  })
  // `toMatchObject` compares array lengths too, so an entry repeated by the split at 11-20 would
  // fail here.
  expect(lotacaoDoMes([lotacao], { id: 'ana' }, '2026-11')).toMatchObject({
    tipoJornada: '5x2',
    jornadasAnteriores: [{ ate: '2026-11-09', tipoJornada: '12x36' }],
    registroExterno: [presenca],
    diasAjustados: [trocada],
  })
})

test('quem passou pela reserva técnica não estava no posto seguinte', () => {
  // An empty post is the reserve: `banco` until 11-14, none from 11-15 to 12-01, `loja` from
  // 12-02. Both posts must therefore count zero on 11-20 and 11-30.
  const lotacoes = [lotada('loja', foiDo(['banco', '2026-11-14'], ['', '2026-12-01']))]
  const em = (postoId: string) => DIAS.map(dia => lotadosNoDia(lotacoes, postoId, dia).length)
  expect([em('banco'), em('loja')]).toEqual([
    [1, 0, 0, 0, 0],
    [0, 0, 0, 1, 1],
  ])
  // The empty text means a record without a post, which differs from `undefined`, no record at
  // all.
  expect(lotacaoDoMes(lotacoes, { id: 'ana' }, '2026-11')?.postoId).toBe('')
})

test('quem tem dois postos está nos dois, e só a partir de quando ganhou o segundo', () => {
  const lotacoes = [lotada('banco'), lotada('loja', { criadoEm: criada('2026-11-20') })]
  // The first post is still open, so the second cannot be counted from before its own first day,
  // 11-20.
  expect(DIAS.slice(0, 2).map(dia => lotadosNoDia(lotacoes, 'loja', dia).length)).toEqual([0, 1])
  expect(DIAS.map(dia => lotadosNoDia(lotacoes, 'banco', dia).length)).toEqual([1, 1, 1, 1, 1])
})

test('cadastrada já em dois postos, o dia em que se sabe que chegou ao segundo não a tira do primeiro', () => {
  // Both fall on the same day, so the five minutes are what tells first from second: the code
  // compares the exact instants there.
  const [primeira, segunda] = ['2026-12-02T12:00:00.000Z', '2026-12-02T12:05:00.000Z'].map(quando =>
    Instante.deData(new Date(quando)),
  )
  const lotacoes = [
    lotada('banco', { criadoEm: primeira }),
    lotada('loja', { criadoEm: segunda, noPostoDesde: '2026-11-20' }),
  ]
  const em = (postoId: string) => DIAS.map(dia => lotadosNoDia(lotacoes, postoId, dia).length)
  // The second post is known to start on 11-20, so the first must already have been valid on
  // 11-19, although it was registered on 12-02.
  expect([em('banco'), em('loja')]).toEqual([
    [1, 1, 1, 1, 1],
    [0, 1, 1, 1, 1],
  ])
})

test('encerrada por engano no dia em que se cadastrou, e reaberta depois, continua a falar dos dias de antes', () => {
  const encerradaEntre = [{ de: '2026-11-20', ate: '2026-12-01' }]
  const lotacoes = [lotada('loja', { criadoEm: criada('2026-11-20'), encerradaEntre })]
  // The closed stretch is made to last through 11-20, the day of registration, instead of ending
  // on 11-19 before it began. That keeps it alive to speak for 11-10; the reopened one starts on
  // 12-02.
  expect(DIAS.map(dia => lotadosNoDia(lotacoes, 'loja', dia).length)).toEqual([1, 1, 0, 1, 1])
})

test('sem passado, é a própria lista', () => {
  const lotacoes = [lotada('banco')]
  // `toBe` demands the same array, not an equal copy.
  expect(lotacoesVividas(lotacoes)).toBe(lotacoes)
})
