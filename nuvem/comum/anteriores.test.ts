/*
 * Checks how a record's past values are rebuilt when a field changes from a given day. The first
 * tables feed successive changes to a helper, which passes each resulting past and current value
 * into the next step, then compares the surviving stretches as text. The remaining tests call the
 * functions directly: values split into parts, a change moved to another day, the limit on stored
 * values, and validation of the starting day.
 */
import { expect, test } from 'vitest'
import { conferirValeDesde, type MudancaDeValor, mudarODia, registrarAnterior, type ValorAnterior } from './anteriores'

/**
 * Fixed so the eves are known: an undated change ends the old value on 2026-12-04, and a monthly
 * one on 2026-11-30, the eve of the 1st.
 */
const HOJE = '2026-12-05'
type Caso = Pick<MudancaDeValor, 'agora'> & Partial<MudancaDeValor>

/** O passado depois de várias mudanças seguidas do mesmo campo, escrito "valor até dia". */
function depoisDe(comeco: unknown, ...mudancas: Caso[]): string[] {
  let anteriores: ValorAnterior[] = []
  let era = comeco
  for (const mudanca of mudancas) {
    // The case is spread last, so it can override any default given before it.
    anteriores = registrarAnterior(anteriores, { campo: 'x', era, hoje: HOJE, ...mudanca })
    era = mudanca.agora
  }
  return anteriores.map(({ valor, ate }) => `${valor} até ${ate}`)
}

// In the case dated 2026-11-10, the first change leaves "a" until 2026-12-04. The second finds "a"
// in force on 2026-11-09, ends it there and drops the later stretch, so "b" leaves no trace.
test.each<[string, unknown, Caso[], string[]]>([
  ['sem data, vale de hoje', 'a', [{ agora: 'b' }], ['a até 2026-12-04']],
  ['sem data, por mês, vale do dia 1º', 'a', [{ agora: 'b', porMes: true }], ['a até 2026-11-30']],
  ['de um dia', 'a', [{ agora: 'b', valeDesde: '2026-11-15' }], ['a até 2026-11-14']],
  ['de um mês que vem', 'a', [{ agora: 'b', valeDesde: '2027-01-01', porMes: true }], ['a até 2026-12-31']],
  ['sempre foi assim', 'a', [{ agora: 'b', valeDesde: 'sempre' }], []],
  [
    'corrigir o de agora não toca no que veio antes dele',
    'a',
    [{ agora: 'b' }, { agora: 'c', valeDesde: 'sempre' }],
    ['a até 2026-12-04'],
  ],
  [
    'o que vinha depois da véspera some',
    'a',
    [{ agora: 'b' }, { agora: 'c', valeDesde: '2026-11-10' }],
    ['a até 2026-11-09'],
  ],
  ['duas mudanças no mesmo dia são uma', 'a', [{ agora: 'b' }, { agora: 'c' }], ['a até 2026-12-04']],
  [
    'desfeita com a sua data, não deixa rastro',
    'a',
    [
      { agora: 'b', valeDesde: '2026-12-02' },
      { agora: 'a', valeDesde: '2026-12-02' },
    ],
    [],
  ],
  ['corrigida para o que era antes, também não', 'a', [{ agora: 'b' }, { agora: 'a', valeDesde: 'sempre' }], []],
  ['preencher o que não se sabia não é mudar', null, [{ agora: 'b' }], []],
  [
    'preencher com uma data o que se esvaziou é mudar',
    'a',
    [
      { agora: '', valeDesde: '2026-11-10' },
      { agora: 'b', valeDesde: '2026-11-20' },
    ],
    ['a até 2026-11-09', ' até 2026-11-19'],
  ],
  ['esvaziar é', 'a', [{ agora: '' }], ['a até 2026-12-04']],
  ['o branco que quer dizer não', undefined, [{ agora: true, emBranco: false }], ['null até 2026-12-04']],
  ['trocar o branco pelo que ele quer dizer não é mudar', null, [{ agora: false, emBranco: false }], []],
])('%s', (_, comeco, mudancas, esperado) => {
  expect(depoisDe(comeco, ...mudancas)).toEqual(esperado)
})

test.each<[string, Caso[], string[]]>([
  [
    'quem entra como correção não perde o que outra só deixou depois',
    [{ agora: [] }, { agora: ['b'], valeDesde: 'sempre' }],
    ['b,a até 2026-12-04'],
  ],
  [
    'quem entra com uma data anterior não antecipa a saída da outra',
    [{ agora: [] }, { agora: ['b'], valeDesde: '2026-11-10' }],
    ['a até 2026-11-09', 'b,a até 2026-12-04'],
  ],
  [
    'a volta de uma com a data em que saiu não deixa rastro dela',
    [{ agora: [] }, { agora: ['b'], valeDesde: '2026-11-10' }, { agora: ['b', 'a'] }],
    ['a até 2026-11-09'],
  ],
  ['a ordem não é mudança', [{ agora: ['a', 'b'], valeDesde: 'sempre' }, { agora: ['b', 'a'] }], []],
])('na lista de quem muda cada um por si, %s', (_, mudancas, esperado) => {
  // Defining `parte`, even as '', is what selects the history by parts; '' lets each id name
  // itself. With `emBranco` false, an empty list still counts as a known value.
  const porParte = mudancas.map((mudanca): Caso => ({ ...mudanca, emBranco: false, parte: '' }))
  expect(depoisDe(['a'], ...porParte)).toEqual(esperado)
})

test('num mapa, e numa lista de registros, cada parte também muda por si', () => {
  // "b" was 1 both then and just before the change, so correcting it to 3 rewrites the old stretch
  // too. "a" had already gone from 1 to 2 and keeps its 1.
  const mapa = registrarAnterior([{ campo: 'x', ate: '2026-11-30', valor: { a: 1, b: 1 } }], {
    campo: 'x',
    parte: '',
    hoje: HOJE,
    valeDesde: 'sempre',
    era: { a: 2, b: 1 },
    agora: { a: 2, b: 3 },
  })
  expect(mapa).toEqual([{ campo: 'x', ate: '2026-11-30', valor: { a: 1, b: 3 } }])
  const [a, b] = [{ id: 'a' }, { id: 'b' }]
  const lista = registrarAnterior([{ campo: 'x', ate: '2026-11-30', valor: [a] }], {
    campo: 'x',
    parte: 'id',
    hoje: HOJE,
    valeDesde: '2026-11-15',
    era: [],
    agora: [{ ...b, principal: true }],
  })
  expect(lista.map(({ ate, valor }) => [ate, valor])).toEqual([
    ['2026-11-14', [a]],
    ['2026-11-30', [{ ...b, principal: true }, a]],
  ])
})

test.each([
  ['adiada', '2026-12-21', ['vale até 2026-11-30', 'a até 2026-12-20', 'b até 2027-01-31']],
  ['antecipada', '2026-11-16', ['vale até 2026-10-31', 'a até 2026-11-15', 'b até 2027-01-31']],
  ['adiada para outro mês', '2027-01-04', ['vale até 2026-12-31', 'a até 2027-01-03', 'b até 2027-01-31']],
  ['adiada para depois da seguinte', '2027-02-10', ['vale até 2027-01-31', 'a até 2027-02-09']],
])('a mudança de 14/12, %s, leva tudo o que mudou com ela, e deixa a seguinte', (_, para, esperado) => {
  // Both "vale" and "a" end on the eve of 14/12, one counted by month and the other by day, so
  // they move together. Moving to 2027-02-10 passes the end of "b", which is swallowed.
  const anteriores = [
    { campo: 'porMes', ate: '2026-11-30', valor: 'vale' },
    { campo: 'x', ate: '2026-12-13', valor: 'a' },
    { campo: 'x', ate: '2027-01-31', valor: 'b' },
  ]
  const depois = mudarODia(anteriores, '2026-12-14', para, ['porMes'])
  expect(depois.map(({ valor, ate }) => `${valor} até ${ate}`)).toEqual(esperado)
})

test('de cem valores em diante, sai o que acabou há mais tempo, seja de que campo for', () => {
  // Days beyond January roll over, so the hundredth is 2026-04-10.
  const dias = Array.from({ length: 100 }, (_, i) => new Date(Date.UTC(2026, 0, i + 1)).toISOString().slice(0, 10))
  // The oldest value belongs to another field, which shows that the limit is shared by the whole
  // record.
  const cheios = dias.map((ate, i): ValorAnterior => ({ campo: i ? 'x' : 'y', ate, valor: i }))
  const depois = registrarAnterior(cheios, { campo: 'x', era: 'a', agora: 'b', hoje: HOJE })
  expect(depois).toEqual([...cheios.slice(1), { campo: 'x', ate: '2026-12-04', valor: 'a' }])
})

test('só um dia que existe, ou "sempre"', () => {
  expect([undefined, null, 'sempre', '2028-02-29'].map(conferirValeDesde)).toEqual([null, null, 'sempre', '2028-02-29'])
  // A day that doesn't exist must not slide into the next month: the text has to come back
  // unchanged from the date.
  for (const errado of ['', '0000-01-01', '2026-02-30', '2026-12', 20261205, {}])
    expect(() => conferirValeDesde(errado)).toThrow()
})
