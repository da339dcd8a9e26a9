/*
 * Checks the glossary from three sides: the rules that accept or refuse entries, the order of
 * search results, and the marking of acronyms in running text. The real lists go through the same
 * assembly as the small invented ones, so a bad entry added to them fails here. The last cases
 * replay sequences of events on the balloon that shows an entry.
 */
import { expect, test } from 'vitest'
import { BALAO_FECHADO, passoDoBalao } from './balao'
import { buscarNoGlossario, marcarSiglas, montarGlossario, temNumeroFiscal } from './glossario'
import { siglas, siglasMistas, termos } from './verbetes'

test('o glossário da casa não tem defeito', () => {
  // The exported glossary discards its list of problems, so this is where a defect in the real
  // lists shows up.
  expect(montarGlossario(siglas, siglasMistas, termos).problemas).toEqual([])
})

test('o malformado e o repetido saem; o que traz número ou tela errada fica, e é apontado', () => {
  // 25 characters, one more than the format allows.
  const comprida = 'AB'.padEnd(25, 'c')
  const { verbetes, problemas } = montarGlossario(
    { ISS: ' Imposto ', Pis: 'Programa' },
    { Lei: 'Norma', eSocial: 'Sistema', 'IBS-CBS': 'Tributos', [comprida]: 'Longa' },
    [
      { termo: 'iss', significado: 'O mesmo imposto', tela: null },
      { termo: 'Ágio', significado: 'Tem alíquota de 5', tela: 'nenhuma' },
    ],
  )
  // 'iss' is missing because ISS, from a list read earlier, already holds the same lower-case key.
  // Ágio stays despite its two problems.
  expect(verbetes.map(({ termo }) => termo)).toEqual(['Ágio', 'eSocial', 'IBS-CBS', 'ISS'])
  expect(problemas).toEqual([
    'sigla "Pis" fora do formato (2 a 10 maiúsculas) ou sem significado',
    '"Lei" não é sigla (palavra comum capitalizada)',
    `"${comprida}" fora do formato (letras, números e hífen)`,
    '"iss" repetido (siglas e termos da Central)',
    '"Ágio" carrega número fiscal no verbete — o número vem da Base',
    '"Ágio" aponta uma tela que não existe (nenhuma)',
  ])
})

test.each([
  ['retém 4,65%', true],
  ['até R$ 10', true],
  ['Três por cento', true],
  ['algum por cento', false],
  ['a alíquota de cada município, pela LC 116', false],
])('número fiscal em "%s"', (texto, tem) => expect(temNumeroFiscal(texto)).toBe(tem))

test('a busca traz o termo exato, o que começa assim, o que o contém e por fim o significado', () => {
  const { verbetes } = montarGlossario(
    { AA: 'fala do rat', ARAT: 'outra', RAT: 'risco', RATX: 'mais', ZZ: 'nada' },
    {},
    [],
  )
  // The search is accented and padded on purpose. RAT is equal, RATX starts with it, ARAT contains
  // it, and AA has it just in the meaning.
  expect(buscarNoGlossario(' rát ', verbetes).map(({ termo }) => termo)).toEqual(['RAT', 'RATX', 'ARAT', 'AA'])
  expect(buscarNoGlossario('', verbetes)).toEqual(verbetes)
})

test('só a primeira vez de cada sigla, e só a palavra inteira, vira balão', () => {
  // MISSA, x-PIS and ISS_1 are each read as one word, so the acronym inside them is not marked;
  // the second ISS is a repeat.
  const pedacos = marcarSiglas('MISSA, x-PIS, ISS_1, ISS e NFS-e; ISS na Trava')
  expect(pedacos.map(({ texto, verbete }) => (verbete ? `[${texto}]` : texto)).join('')).toBe(
    'MISSA, x-PIS, ISS_1, [ISS] e [NFS-e]; ISS na Trava',
  )
})

test.each([
  [['mouseEntrou', 'mouseSaiu', 'esperaAcabou'], false],
  [['mouseEntrou', 'mouseSaiu', 'mouseEntrou', 'esperaAcabou'], true],
  [['clicou', 'mouseEntrou', 'mouseSaiu', 'esperaAcabou'], true],
  [['focou', 'esc'], false],
] as const)('o balão depois de %j', (eventos, aberto) => {
  // Each event is applied to the state left by the one before, starting from the closed balloon.
  expect([...eventos].reduce(passoDoBalao, BALAO_FECHADO).aberto).toBe(aberto)
})
