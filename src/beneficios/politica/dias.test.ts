/*
 * Checks how many days of a month give transport (vt) and meal (vr) vouchers, through the public
 * function that counts them. A base request with fifteen shifts in June 2026 is overridden piece
 * by piece, so the expected numbers can be worked out by hand from the odd days. The table covers
 * single causes and their combinations; the tests after it look at the day list, closed posts,
 * personal exceptions, the secrecy of health reasons and holidays.
 */
import { expect, test } from 'vitest'
import { calendarioDoPosto, calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { lerExcecaoDeAusencia, TRATAMENTO_PADRAO } from './ausencias'
import { diasDoBeneficio, porQueZeroDias } from './dias'
import type { PedidoDosDias } from './tratamentoDoDia'

// Quinze plantões, nos dias ímpares de junho.
const contar = (mais: object = {}) =>
  diasDoBeneficio({
    competencia: '2026-06',
    modo: 'previsto',
    ficha: {},
    ferias: [],
    ocorrencias: [],
    escala: { id: 'l', funcionarioId: 'f', postoId: 'p', tipoJornada: '12x36', diaBase: '2026-06-01' },
    calendario: calendarioDoPosto(null, null),
    tratamento: TRATAMENTO_PADRAO,
    ...mais,
  } as PedidoDosDias)
/**
 * Day 3 is a shift, so whatever removes it takes exactly one day from the fifteen.
 */
const noDia3 = (status: string, mais: object = {}) => ({ ocorrencias: [{ data: '2026-06-03', status, ...mais }] })
const realizado = { modo: 'realizado' }
/**
 * Weekdays 1 and 3 are Monday and Wednesday. From the 10th on they meet the shifts of the 15th,
 * 17th and 29th; coming in on the 15th leaves two days at home, hence 13 for transport and 15 for
 * meals.
 */
const remoto = (mais: object) => ({
  ficha: { trabalhoRemoto: { regime: 'hibrido', diasDaSemana: [1, 3], de: '2026-06-10', ...mais } },
})
/**
 * The older arrangement still rules up to the 19th and takes the 15th and 17th; the full one takes
 * the 21st, 23rd, 25th, 27th and 29th. Seven off fifteen leaves 8.
 */
const ficouSempreEmCasa = {
  ficha: {
    trabalhoRemoto: { regime: 'integral', de: '2026-06-20' },
    anteriores: [{ campo: 'trabalhoRemoto', ate: '2026-06-19', valor: remoto({}).ficha.trabalhoRemoto }],
  },
}
/**
 * Covers five shifts, the 1st to the 9th, and leaves ten.
 */
const FERIAS = { ferias: [{ inicio: '2026-06-01', fim: '2026-06-10' }] }
/**
 * The merge in the base request is shallow, so this escala replaces the whole default one and must
 * repeat the shift type and base day. Shifts remain on the 1st, 3rd, 5th, 7th and 9th.
 */
const zerada = (motivo: string, mais: object = {}) => ({
  escala: { tipoJornada: '12x36', diaBase: '2026-06-01', escalaZerada: [{ inicio: '2026-06-11', motivo }], ...mais },
})
/** Depois do dia 10. */
const saiuDoPosto = {
  escala: {
    status: 'Inativo',
    alteracaoDaEscala: { encerradaEm: '2026-06-11' },
    jornadasAnteriores: [{ ate: '2026-06-10', tipoJornada: '12x36', diaBase: '2026-06-01' }],
  },
}
const contratadoDepoisDeDiarias = {
  ficha: { admissao: '2026-06-11' },
  escala: {
    ...{ tipoJornada: '12x36', diaBase: '2026-06-01' },
    jornadasAnteriores: [{ ate: '2026-06-10', tipoJornada: 'Freelancer' }],
  },
}
/**
 * Keeps the meal voucher alone during INSS leave, so transport must still fall to the days before
 * it.
 */
const vrNoInss = { contratoDoPosto: { motivos: { 'afastamento-inss': { vr: true } } } }

// The two numbers are vt, then vr. Days on the person's record scale with the shifts left: 12 × 10
// ÷ 15 = 8 with holidays. Without a usable schedule the base is calendar days: 21 × 15 ÷ 30 =
// 10.5, rounded to 11, for someone admitted on the 16th, and 21 × 10 ÷ 30 = 7 for transport when
// leave starts on the 11th.
test.each([
  ['duas horas de atestado', noDia3('Atestado', { horaInicio: '08:00', horaFim: '10:00' }), 15, 15],
  ['um atestado recusado', noDia3('Atestado', { aprovacao: 'recusada' }), 15, 15],
  ['a falta lançada', { ...realizado, ...noDia3('Falta') }, 14, 14],
  ['a suspensão', { ...realizado, ...noDia3('Falta', { motivo: 'suspensao' }) }, 14, 15],
  ['a falta do ponto', { ...realizado, frequencia: [{ data: '2026-06-03', status: 'falta' }] }, 14, 14],
  [
    'o abono que só se lançou no ponto',
    { ...realizado, frequencia: [{ data: '2026-06-03', status: 'abono' }] },
    14,
    14,
  ],
  ['a falta depois do corte', { ...realizado, ...noDia3('Falta'), hoje: '2026-06-02' }, 15, 15],
  ['só uma semana', { periodo: { de: '2026-06-08', ate: '2026-06-14' } }, 3, 3],
  ['em casa, menos no dia em que veio', remoto({ presencialEm: ['2026-06-15', 'ontem'] }), 13, 15],
  ['em casa noutros dias, antes de ficar sempre', ficouSempreEmCasa, 8, 15],
  ['em casa, com as datas invertidas', remoto({ ate: '2026-06-01' }), 15, 15],
  ['os dias de transporte da ficha, com férias', { diasMesVT: 12, ...FERIAS }, 8, 10],
  ['os dias de transporte da ficha, com a escala zerada', { diasMesVT: 12, ...zerada('inss-doenca') }, 4, 5],
  [
    'o dia zerado para o posto inteiro, de quem o trabalhou',
    { ...realizado, ...zerada('outro'), frequencia: [{ data: '2026-06-11', status: 'atraso' }] },
    6,
    6,
  ],
  [
    'e de quem não veio',
    { ...realizado, ...zerada('outro'), frequencia: [{ data: '2026-06-11', status: 'neutro' }] },
    5,
    5,
  ],
  ['o contrato mantém o VR no INSS', { ...zerada('inss-acidente'), ...vrNoInss }, 5, 15],
  ['mas não em outro afastamento', { ...zerada('maternidade'), ...vrNoInss }, 5, 5],
  ['e também nos estimados', { ...zerada('inss-doenca', { tipoJornada: '' }), ...vrNoInss, diasMesPerfil: 21 }, 7, 21],
  ['estimados, com os da ficha', { escala: null, diasMesPerfil: 22, diasMesVT: 20 }, 20, 22],
  ['estimados, na metade', { escala: null, diasMesPerfil: 21, ficha: { admissao: '2026-06-16' } }, 11, 11],
  ['deixou o posto, e ainda não tem outro', saiuDoPosto, 5, 5],
  ['deixou o posto, talvez pelo escritório', { ...saiuDoPosto, diasMesPerfil: 22 }, 22, 22],
  ['trabalhava por diária, e foi contratado a 11', contratadoDepoisDeDiarias, 10, 10],
  ['o mesmo, com dias por mês cadastrados', { ...contratadoDepoisDeDiarias, diasMesPerfil: 21 }, 14, 14],
  ['sem escala nem cadastro', { escala: null }, 0, 0],
])('%s', (_, pedido, vt, vr) => expect(contar(pedido)).toMatchObject({ vt, vr }))

test('o realizado guarda o previsto, todos os dias do mês e as folgas trabalhadas', () => {
  const frequencia = [
    { data: '2026-06-02', status: 'extra' },
    { data: '2026-06-03', status: 'falta' },
  ]
  // Admission on the 2nd drops the shift of the 1st from fifteen to fourteen, and the absence on
  // the 3rd brings the realised count to 13. The extra worked on the 2nd, a day off, is reported
  // apart and buys nothing.
  const dias = contar({ ...realizado, frequencia, ficha: { admissao: '2026-06-02' } })
  expect(dias).toMatchObject({ diasDeEscalaNoMes: 15, diasDeEscala: 14, vrPrevisto: 14, vr: 13, extrasNaoContados: 1 })
  // Days off and days before admission stay in the list too, one entry per calendar day.
  expect(dias.dias).toHaveLength(30)
  expect(dias.dias.slice(0, 3).map(({ escala, motivo }) => [escala, motivo])).toEqual([
    [true, 'antes-da-admissao'],
    [false, 'folga-da-escala'],
    [true, 'falta'],
  ])
})

test('do posto que fechou compram-se os dias, e só se dão por realizados os que a pessoa trabalhou', () => {
  // The post is active up to the 4th and inactive from the 5th.
  const fechou = { id: 'p', status: 'Inativo', anteriores: [{ campo: 'status', ate: '2026-06-04', valor: 'Ativo' }] }
  const calendario = calendariosDosPostos([fechou], null).vivido('p')
  // Bateu o ponto noutro posto no dia 9, e depois do dia 21 ainda não se sabe.
  const frequencia = Array.from({ length: 30 }, (_, i) => ({
    data: `2026-06-${String(i + 1).padStart(2, '0')}`,
    status: i < 4 || i === 8 ? 'presente' : 'neutro',
  }))
  const dias = contar({ ...realizado, calendario, frequencia, hoje: '2026-06-21' })
  // Worked shifts are the 1st, 3rd and 9th; those after the 21st, four of them, are still taken as
  // planned, which makes 7. The other eight, from the 5th to the 21st, fall to the closed post.
  expect(dias).toMatchObject({ vrPrevisto: 15, vr: 7, vt: 7 })
  expect(dias.explicacaoVR).toContain('8 com o posto fechado')
  // The same calendar in planned mode ignores the closing, so the purchase stays whole.
  expect(contar({ calendario, frequencia }).vr).toBe(15)
})

test('a exceção da pessoa vale por cima do contrato, e avisa do que tira', () => {
  const dias = contar({
    ...FERIAS,
    contratoDoPosto: { motivos: { ferias: { vt: true, vr: true } } },
    ficha: { excecao: lerExcecaoDeAusencia({ motivos: { ferias: { vr: false, vt: 'não' } } }) },
  })
  // The contract keeps both vouchers in holidays. The exception's false takes meals back to 10,
  // while 'não' is not a boolean and leaves transport at 15.
  expect([dias.vt, dias.vr]).toEqual([15, 10])
  expect(dias.avisos).toEqual([expect.stringContaining('desconta VR em "férias"')])
  // With no readable value left there is no exception at all, rather than an empty one.
  expect(lerExcecaoDeAusencia({ motivos: { ferias: { vr: 'não' } } })).toBeNull()
})

test('um motivo de saúde só aparece a pedido de quem o pode ler', () => {
  const ocorrencias = [{ data: '2026-06-01', dataFim: '2026-06-30', status: 'Atestado', motivo: 'acidente-trabalho' }]
  // The whole result is turned into text so that a reason leaking through any field, notice or
  // explanation fails the test.
  expect(JSON.stringify(contar({ ocorrencias }))).not.toMatch(/acidente|atestado/)
  expect(JSON.stringify(contar({ ...zerada('inss-doenca'), ...vrNoInss }))).not.toMatch(/inss/i)
  expect(porQueZeroDias(contar({ ocorrencias, dizMotivosDeSaude: true }), 'vt')).toContain('15 dia(s) de acidente')
})

test('no posto que fecha, o plantão do Natal não dá vale, ainda que o posto tenha mudado', () => {
  const fecha = { fechaNoFeriado: true }
  const mudou = { ...fecha, anteriores: [{ campo: 'municipio', ate: '2026-03-31', valor: 'Santos' }] }
  const { vivido } = calendariosDosPostos(
    [
      { id: 'p', ...fecha },
      { id: 'mudou', ...mudou },
    ],
    null,
  )
  // The post may be given as an id or as a function returning one; both forms, and the post with
  // an earlier municipality, must reach the same number.
  const dias = ['p', 'mudou', () => 'p'].map(posto => contar({ competencia: '2026-12', calendario: vivido(posto) }).vr)
  expect(dias).toEqual([15, 15, 15])
})
