/*
 * Pins down the day counting of trial contracts at its edges: the last day against the day after,
 * the 90-day ceiling, unusable input and the 15-day warning window. "Today" is passed in as an
 * argument, so the results don't depend on the real clock.
 */
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { seguePertoDaExperiencia } from '../readmissao'
import { experienciasAVencer, primeiroPrazoPerdido, situacaoDaExperiencia } from './experiencia'

const admissao = '2024-01-01'

test('45 dias a partir de 1º de janeiro acabam em 14 de fevereiro, e cabem outros 45', () => {
  const noUltimoDia = situacaoDaExperiencia({ admissao, dias: 45 }, '2024-02-14')
  // The admission day is day one: 1 January plus 44 days is 14 February, and plus 89 is 30 March,
  // 2024 being a leap year. On the last day zero days remain, which still allows an extension.
  expect(noUltimoDia).toMatchObject({
    fimDoPrimeiroISO: '2024-02-14',
    fimISO: '2024-02-14',
    tetoLegalISO: '2024-03-30',
    diasQueAindaCabem: 45,
    podeProrrogar: true,
    problemas: [],
  })
  expect(situacaoDaExperiencia({ admissao, dias: 45 }, '2024-02-15')).toMatchObject({
    podeProrrogar: false,
    problemas: ['ja-venceu'],
  })
})

// 60 + 40 makes 100 days, so the phrase names the 90th day, not the contract's end. NaN is read as
// 0 and gets the same phrase as a missing number.
test.each([
  ['já prorrogado', 45, 45, 'Já prorrogado uma vez; termina em 30/03/2024'],
  ['90 dias de uma vez', 90, 0, 'Decida entre efetivar e encerrar'],
  ['acima do teto', 60, 40, 'desde 30/03/2024'],
  ['sem os dias', 0, 0, 'sem o número de dias'],
  ['dias ilegíveis', Number.NaN, 0, 'sem o número de dias'],
])('%s: a frase diz o que decidir', (_, dias, prorrogacaoDias, trecho) =>
  expect(situacaoDaExperiencia({ admissao, dias, prorrogacaoDias }, '2024-01-01')?.frase).toContain(trecho),
)

test('30 de fevereiro não é admissão', () =>
  expect(situacaoDaExperiencia({ admissao: '2024-02-30', dias: 45 }, '2024-03-01')).toBeNull())

const vinculo = 'CLT - Contrato Experiência'

test('a prorrogação escrita depois do primeiro prazo já não o salva; a que a ficha tinha, sim', () => {
  const ficha = { vinculo, admissao, experienciaDias: 45 }
  expect(primeiroPrazoPerdido(ficha, '2024-02-14')).toBeNull()
  expect(primeiroPrazoPerdido(ficha, '2024-02-15')).toBe('2024-02-14')
  // An extension in the record stops the first term from counting as lost, even once that term has
  // passed.
  expect(primeiroPrazoPerdido({ ...ficha, experienciaProrrogacaoDias: 45 }, '2024-02-15')).toBeNull()
  expect(primeiroPrazoPerdido({ ...ficha, vinculo: 'CLT - Prazo Indeterminado' }, '2024-02-15')).toBeNull()
})

// 14 August is exactly six months after the exit on 14 February and already falls outside; the day
// before is still inside, but only for the same company.
test.each([
  ['2024-08-13', 'e', true],
  ['2024-08-14', 'e', false],
  ['2024-08-13', 'outra', false],
  ['', 'e', false],
])('de volta em %s à empresa %s, depois de uma experiência: sem prazo? %s', (volta, empresaId, semPrazo) => {
  const ficha = { id: 'p', nome: 'Ana', vinculo, empresaId: 'e', admissao, desligamentoEm: '2024-02-14' }
  expect(seguePertoDaExperiencia(ficha, { admissao: volta, empresaId })).toBe(semPrazo)
})

test('a vencer: até 15 dias e as já vencidas, as mais urgentes primeiro', () => {
  const hoje = '2024-06-01'
  // With 45 days counted from the admission, the contract ends 44 days later, so `fim` is exactly
  // the number of days left from `hoje`.
  const pessoa = (id: string, fim: number, vinculo = 'CLT - Contrato Experiência') => ({
    id,
    nome: id,
    vinculo,
    admissao: somarDias(hoje, fim - 44),
    experienciaDias: 45,
  })
  const pessoas = [pessoa('em 16', 16), pessoa('em 15', 15), null, pessoa('ontem', -1), pessoa('efetiva', 1, 'CLT')]
  expect(experienciasAVencer(pessoas, hoje).map(({ id }) => id)).toEqual(['ontem', 'em 15'])
})
