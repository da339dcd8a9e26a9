/*
 * Exercises the pure functions that edit an employee's voucher: the remote-work arrangement, the
 * route for a covered post, the approval of a proposed route and the correction of stretches by
 * hand. Each takes a plain object and returns a value or a new voucher, so the cases compare
 * results with no setup beyond literals. The remote-work cases mostly vary one base arrangement,
 * and the route cases check what is replaced as well as what must survive.
 */
import { expect, test } from 'vitest'
import type { TrabalhoRemoto, ValeTransporteDaFicha } from '@/cadastro/tipos'
import type { RotaNaOrdem } from '../rotaTransporte'
import { aprovarProposta, comTrechosAMao, guardarRotaDoPosto, impedimentoDeGuardarARota } from './rotaDoVale'
import {
  desdeDoRemoto,
  errosDoTrabalhoRemoto,
  normalizarTrabalhoRemoto,
  resumoDoTrabalhoRemoto,
} from './trabalhoRemoto'

/**
 * Weekdays are numbers in which 1 is Monday and 3 is Wednesday, as the expected summary "seg, qua"
 * shows. The cases below spread over this object and change only what they test.
 */
const REMOTO: TrabalhoRemoto = {
  regime: 'hibrido',
  diasDaSemana: [1, 3],
  de: '2026-02-01',
  ate: '',
  referencia: '',
  presencialEm: [],
  por: null,
  em: '',
}

// Each value goes through the normaliser first, as a stored one would. A null stays null and gets
// the sentence for no arrangement, while an empty start date prints as a question mark.
test.each([
  [null, 'nenhum — todo dia de escala dá VT'],
  [REMOTO, 'híbrido (seg, qua), desde 01/02/2026'],
  [{ ...REMOTO, diasDaSemana: [], ate: '2026-05-31' }, 'híbrido (sem dias), desde 01/02/2026 até 31/05/2026'],
  [{ ...REMOTO, regime: 'integral' as const, de: '' }, 'integral, desde ?'],
])('trabalho remoto %o', (remoto, resumo) =>
  expect(resumoDoTrabalhoRemoto(normalizarTrabalhoRemoto(remoto))).toBe(resumo),
)

test.each<[string, Partial<TrabalhoRemoto>, string[]]>([
  ['certo', {}, []],
  ['integral, que não escolhe dias', { regime: 'integral', diasDaSemana: [] }, []],
  ['híbrido sem dias', { diasDaSemana: [] }, ['diasDaSemana']],
  ['que acaba antes de começar', { ate: '2026-01-31' }, ['ate']],
  ['sem começo nem regime', { de: '', regime: '' }, ['regime', 'de']],
])('o trabalho remoto %s', (_, mais, campos) => {
  const erros = Object.entries(errosDoTrabalhoRemoto({ ...REMOTO, ...mais }))
  // The validator returns every field, with false where nothing is wrong, so only the truthy ones
  // are kept. They come out in the validator's key order, which is why regime precedes de.
  expect(erros.flatMap(([campo, erro]) => (erro ? campo : []))).toEqual(campos)
})

test('a rota de quem cobre outro posto toma o lugar da que havia para ele, e não a de todo dia', () => {
  const trecho = { id: 't', descricao: '', modo: 'onibus' as const, tarifaId: null, tarifaCentavos: 470, viagensDia: 2 }
  const antiga = (postoId: string) => ({ postoId, trechos: [], resumo: null, em: null })
  const vale: ValeTransporteDaFicha = { trechos: [], rotasPorPosto: [antiga('doca'), antiga('sede')] }
  const rota = { rota: { trechos: [] }, trechos: [trecho] } as unknown as RotaNaOrdem
  const { trechos, rotasPorPosto } = guardarRotaDoPosto(vale, rota, 'doca', '2026-06-01T10:00:00Z')
  expect(trechos).toEqual([])
  // The old entry for doca came first; it is filtered out and the new one appended, so sede now
  // leads. One entry per post remains.
  expect(rotasPorPosto).toMatchObject([{ postoId: 'sede' }, { postoId: 'doca', trechos: [trecho] }])
  // The guard returns false when every stretch has a fare and a message as soon as one lacks it.
  expect([0, 1].map(semTarifa => !!impedimentoDeGuardarARota({ semTarifa }))).toEqual([false, true])
})

test('aprovar a rota proposta a põe no lugar da outra e conta por quê', () => {
  const trechos = [
    { id: 't', descricao: '483', modo: 'onibus' as const, tarifaId: null, tarifaCentavos: 470, viagensDia: 2 },
  ]
  const em = '2026-06-01T10:00:00Z'
  const rotaProposta = {
    trechos,
    resumo: 'Ônibus 483',
    duracaoMin: 40,
    origem: 'Casa',
    destino: 'Posto',
    motivo: 'endereco-mudou',
    em,
  }
  const vale: ValeTransporteDaFicha = { rotaProposta, rotaDesatualizada: true, trechos: [] }
  // The reason code becomes words inside the history line. No emMassa is given, so the summary
  // carries no bulk mark, and the day's value passes through to the history.
  expect(aprovarProposta(vale, { em, porNome: 'Rosana', valorDiaCentavos: 940 })).toMatchObject({
    trechos,
    rotaResumo: 'Ônibus 483',
    rotaDesatualizada: false,
    rotaProposta: null,
    historico: [{ resumo: 'Proposta aprovada (endereço mudou): Ônibus 483', valorDiaCentavos: 940 }],
  })
})

test.each([
  ['que já não servia, perde o traçado', true, null],
  ['que serve, fica com ele', false, 'Ônibus 483'],
])('a rota corrigida à mão, %s', (_, rotaDesatualizada, rotaResumo) => {
  // Both cases end with the flag false, but only an outdated route has its tracing fields set to
  // null. A route that still served keeps its summary beside the new stretches.
  const vale: ValeTransporteDaFicha = { rotaResumo: 'Ônibus 483', rotaDesatualizada, trechos: [] }
  const novos = [
    { id: 't', descricao: '', modo: 'onibus' as const, tarifaId: null, tarifaCentavos: 500, viagensDia: 2 },
  ]
  expect(comTrechosAMao(vale, novos)).toMatchObject({ trechos: novos, rotaResumo, rotaDesatualizada: false })
})

// The result is the day from which the change counts. A new start date is itself the answer, even
// if the weekdays change too. With the same start date, different days at home give null, meaning
// the user must be asked. An erased date is no valid day, so the change counts as always.
test.each([
  ['o primeiro', null, {}, 'sempre'],
  ['a referência', {}, { referencia: 'Aditivo 2' }, 'sempre'],
  ['outro "Desde"', {}, { de: '2026-06-20', diasDaSemana: [2] }, '2026-06-20'],
  ['os dias, e nada diz desde quando', {}, { diasDaSemana: [2, 4] }, null],
  ['de híbrido para integral', {}, { regime: 'integral' }, null],
  ['um "Desde" apagado', {}, { de: '', diasDaSemana: [2] }, 'sempre'],
] as const)('o trabalho remoto muda desde o dia que se disse: %s', (_, era, agora, desde) => {
  const remoto = (mais: object) =>
    normalizarTrabalhoRemoto({ regime: 'hibrido', diasDaSemana: [1, 3], de: '2026-01-05', ...mais })!
  // A null era stays null and means there was no earlier arrangement, whereas an empty object is
  // truthy and becomes the base arrangement.
  expect(desdeDoRemoto(era && remoto(era), remoto(agora))).toBe(desde)
})
