/*
 * Exercises the day arithmetic of the escalas with small literal cases: sharing out days off,
 * measuring coverage, repeating swapped days and merging adjustments. Nearly everything is
 * anchored on one Monday, passed in as today or as the start of the count, so results do not
 * depend on the clock. Days off are weekday numbers with 0 for Sunday, while cycles are described
 * by a base date.
 */
import { expect, test } from 'vitest'
import type { LinhaPrevista, Posto } from '../tipos'
import { juntarDiasAjustados, limparDiasAjustados, semASerie } from './diasAjustados'
import { coberturaNosDias, diaBaseSugerido, diasDeDuplaJunta, distribuirPadroes, folgasSugeridas } from './distribuir'
import { folgasDeTodos, jornadaSugerida } from './novaLotacao'
import { lotacaoDeTeste as lotacao } from './paraTestes'
import { datasDaRepeticao, type PedidoDeRepeticao, planoDaRepeticao, trocadosAgora } from './repeticao'

const SEGUNDA = '2027-01-04'
const trabalha = (data: string) => ({ data, trabalha: true })
const folga = (data: string) => ({ data, trabalha: false })

// Each pattern prints as the day of the month of its `diaBase`, or as its days off when it has
// none. Three people on 4x2 start two days apart, 04, 06 and 08, which covers the six-day cycle; a
// fractional head count gives no patterns.
test.each([
  ['5x2', 3, ['0,6', '1,2', '3,4']],
  ['6x1', 7, ['0', '1', '2', '3', '4', '5', '6']],
  ['12x36', 4, ['04', '05', '04', '05']],
  ['4x2', 3, ['04', '06', '08']],
  ['Escala Especial', 2, ['', '']],
  ['5x2', 2.5, []],
])('%s repartida entre %d', (tipo, pessoas, esperado) =>
  expect(
    distribuirPadroes(tipo, pessoas, SEGUNDA).map(({ diaBase, diasFolga }) => diaBase.slice(8) || diasFolga.join()),
  ).toEqual(esperado),
)

// A colleague on 5x2 with no declared days off still counts: the newcomer gets Monday and Tuesday
// instead of the weekend.
test('quem chega cobre o que o posto tem de mais fraco', () => {
  expect(folgasSugeridas('5x2', [], SEGUNDA)).toEqual([0, 6])
  expect(folgasSugeridas('5x2', [{ tipoJornada: '5x2' }], SEGUNDA)).toEqual([1, 2])
  expect(diaBaseSugerido('12x36', [], SEGUNDA)).toBe(SEGUNDA)
  expect(diaBaseSugerido('12x36', [{ tipoJornada: '12x36', diaBase: SEGUNDA }], SEGUNDA)).toBe('2027-01-05')
})

test.each<[string, Partial<LinhaPrevista>, number, number]>([
  ['que só abre de segunda a sexta', {}, 6, 0],
  ['que abre todos os dias, em que as folgas se revezam', { todosOsDias: true }, 4, 5],
])('os dias da equipe num posto %s', (_, mais, naSegunda, noSabado) => {
  const linha = {
    funcao: 'Faxineiro',
    quantidade: 6,
    escala: '5 x 2',
    horaInicio: '08:00',
    horaFim: '17:00',
    horario: '',
  }
  const posto: Posto = { id: 'p', nome: 'Limpeza', clienteId: 'c', previstos: [{ ...linha, ...mais }] }
  const cinco = distribuirPadroes('5x2', 5, SEGUNDA, folgasDeTodos(posto, '5x2', SEGUNDA))
  const equipe = cinco.map((padrao, i) => lotacao(`p${i}`, { postoId: 'p', ...padrao }))
  // `sexta` is the sixth person, not Friday: five are shared out first, and this one is suggested
  // from the gaps they leave.
  const sexta = jornadaSugerida(posto, {}, equipe, SEGUNDA)
  expect(coberturaNosDias([...equipe, sexta], [SEGUNDA, '2027-01-09'])).toEqual([naSegunda, noSabado])
  expect(folgasDeTodos(posto, '6x1', SEGUNDA)).toEqual([])
})

test('a dupla só está junta quando entra à mesma hora', () => {
  // The first of the pair keeps the entry time of the test lotação and only the second varies.
  // Both work every other day from Monday, so the four days counted hold two shared ones, the 4th
  // and the 6th.
  const dupla = (horaEntrada: string) =>
    [{}, { horaEntrada }].map((campos, i) => lotacao(`p${i}`, { tipoJornada: '12x36', diaBase: SEGUNDA, ...campos }))
  expect(diasDeDuplaJunta(dupla('07:00'), SEGUNDA, 4)).toEqual([SEGUNDA, '2027-01-06'])
  expect(diasDeDuplaJunta(dupla('19:00'), SEGUNDA, 4)).toEqual([])
})

// A month lacking the date yields an entry with the reason instead of sliding to a nearby day. The
// interval of 3 matters only for weeks: 6 March plus 21 days is the 27th, then 17 April, and the
// next would pass the end date.
test.each([
  ['2027-01-31', 'dia-do-mes', ['02/2027 não tem dia 31.', '2027-03-31', '04/2027 não tem dia 31.']],
  ['2027-01-29', 'posicao-no-mes', ['02/2027 não tem 5ª sexta.', '03/2027 não tem 5ª sexta.', '2027-04-30']],
  ['2027-03-06', 'semanas', ['2027-03-27', '2027-04-17']],
] as const)('%s repetido por %s', (origem, modo, datas) =>
  expect(datasDaRepeticao(origem, modo, 3, '2027-04-30').map(({ data, porque }) => data || porque)).toEqual(datas),
)

const repetir = (pedido: Partial<PedidoDeRepeticao>) =>
  planoDaRepeticao({
    hoje: SEGUNDA,
    origens: [trabalha('2027-01-09')],
    modo: 'semanas',
    semanas: 1,
    ate: '2027-02-28',
    padrao: { tipoJornada: '5x2' },
    ...pedido,
  })

test('o plano diz por que pula cada dia', () => {
  const plano = repetir({
    origens: [trabalha('2027-01-09'), trabalha('2027-02-06'), folga('2027-02-13')],
    escalaZerada: [{ id: 'z', inicio: '2027-01-16', fim: '2027-01-16' }],
    ausenciaNoDia: dia => (dia === '2027-01-23' ? 'férias' : null),
    diasAjustados: [folga('2027-01-30')],
    feriado: 'pular',
    feriadoNoDia: dia => (dia === '2027-02-06' ? { nome: 'Padroeira', descansa: true } : null),
    ate: '2027-02-20',
  })
  // 9 January repeats onto the 16th, 23rd and 30th and then 6 February, each blocked by a
  // different rule. On 20 February the earlier origins ask for work and 13 February asks for a day
  // off, so the later request is skipped.
  expect(plano.itens.map(({ motivo }) => motivo)).toEqual([
    'Escala zerada nesse dia.',
    'Está de férias nesse dia.',
    'Já está trocado como folga: fica como está.',
    'Feriado: Padroeira.',
    null,
    null,
    'Outro dia desta repetição cai aqui, ao contrário.',
  ])
  expect(plano).toMatchObject({ criados: 2, pulados: 5 })
})

test('o plano aponta os dias seguidos e recusa o que passa dos limites', () => {
  const entreDuasCorridas = { padrao: { tipoJornada: '4x1', diaBase: '2027-01-12' }, ate: '2027-01-16' }
  // From a base of 12 January, 4x1 works the 12th to the 15th and the 17th to the 20th. Working
  // the 16th joins both runs: 4 + 1 + 4 = 9.
  expect(repetir(entreDuasCorridas).itens).toMatchObject([{ data: '2027-01-16', diasSeguidos: 9 }])
  const origens = ['2027-01-05', '2027-01-06', '2027-01-07'].map(folga)
  // Weekly until 4 January 2028, the three origins give 52 + 51 + 51 = 154 dates. Going over the
  // limit refuses the whole plan rather than cutting it short.
  expect(repetir({ origens, ate: '2028-01-04' })).toMatchObject({
    erro: expect.stringContaining('o limite é 120'),
    itens: [],
  })
  expect(repetir({ ate: '2028-01-05' }).erro).toBe('Dá para repetir até 04/01/2028 (12 meses).')
  expect(repetir({ semanas: Number.NaN }).erro).toBe('Escolha de 1 a 8 semanas.')
})

test('só o que se trocou nesta janela vem marcado para repetir', () => {
  const [antigo, virado, novo] = ['2027-01-09', '2027-01-10', '2027-01-11'] as const
  const dias = [folga(antigo), trabalha(virado), folga(novo)]
  // The second list is how the days stood before: the 9th is unchanged and left out, the 10th was
  // flipped and the 11th is new.
  expect(trocadosAgora(dias, [antigo, virado].map(folga))).toEqual(dias.slice(1))
})

test('duas pessoas mexem nos dias: cada troca fica, e no mesmo dia vale a primeira', () => {
  const meu = '2027-01-05'
  const dela = '2027-01-06'
  const disputado = '2027-01-07'
  const tirado = '2027-01-08'
  // The arguments are what is saved now, what was there when editing began, and what this person
  // wants. `tirado` goes because it was in the starting list and this person removed it; `dela`
  // stays because it appeared meanwhile. On `disputado` the saved value wins and the day is
  // reported in `mantidos`.
  const juntos = juntarDiasAjustados(
    [folga(dela), folga(disputado), folga(tirado)],
    [folga(tirado)],
    [trabalha(disputado), folga(meu)],
  )
  expect(juntos).toEqual({ lista: [meu, dela, disputado].map(folga), mantidos: [disputado] })
})

test('o passado fica como foi vivido, ao mudar de escala e ao desfazer uma série', () => {
  const sabados = ['2027-01-02', '2027-01-09'].map(data => ({ ...folga(data), serie: 's' }))
  // Saturday the 9th is already off under 5x2, so its adjustment goes; the 2nd is before today and
  // stays.
  expect(limparDiasAjustados(sabados, { tipoJornada: '5x2' }, SEGUNDA)).toEqual([sabados[0]])
  expect(semASerie([...sabados, folga('2027-01-16')], 's', SEGUNDA)).toEqual([sabados[0], folga('2027-01-16')])
})
