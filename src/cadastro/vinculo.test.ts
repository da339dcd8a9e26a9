/*
 * Checks how free text and work schedules decide whether someone is a freelancer, and how
 * spreadsheet text becomes a stored contract type. A written contract type outranks both the kind
 * of shift and the schedules.
 */
import { expect, test } from 'vitest'
import {
  avisoDeFreelancersOcultos,
  ehFreelancer,
  lerVinculo,
  temEscalaDeFreelancer,
  trabalhaSoPorDiaria,
} from './vinculo'

// The fourth row is the precedence case: "diarista" would match, but it is not consulted once
// `vinculo` has text.
test.each([
  [{ vinculo: ' Autônomo ' }, true],
  [{ vinculo: '', tipoJornada: 'Diarista' }, true],
  [{ tipoJornada: 'free lancer' }, true],
  [{ vinculo: 'CLT - Prazo Indeterminado', tipoJornada: 'diarista' }, false],
  [{}, false],
  [null, false],
])('%j é freelancer: %s', (pessoa, sim) => expect(ehFreelancer(pessoa)).toBe(sim))

test('a escala sem situação conta como ativa; a de outra pessoa e a encerrada não', () => {
  const diaria = { funcionarioId: 'ana', tipoJornada: 'Diarista' }
  expect(temEscalaDeFreelancer('ana', [diaria])).toBe(true)
  expect(temEscalaDeFreelancer('bia', [diaria])).toBe(false)
  expect(temEscalaDeFreelancer('ana', [{ ...diaria, status: 'Inativo' }])).toBe(false)
})

// A blank " " trims to nothing, so the schedule decides; "Estágio" is not a freelancer word, yet
// being written is enough to ignore the schedule.
test.each([
  ['o empregado que também cobre um posto', { vinculo: 'CLT - Prazo Indeterminado' }, 'Diarista', false],
  ['o estagiário que também cobre um posto', { vinculo: 'Estágio' }, 'Diarista', false],
  ['quem só a escala diz que é freelancer', { vinculo: ' ' }, 'Diarista', true],
  ['quem não tem vínculo escrito, numa escala de empregado', {}, '12x36', false],
  ['o freelancer sem escala por diária', { vinculo: 'Freelancer' }, '12x36', true],
])('trabalha só por diária? %s', (_, ficha, tipoJornada, sim) =>
  expect(trabalhaSoPorDiaria({ id: 'ana', ...ficha }, [{ funcionarioId: 'ana', tipoJornada }])).toBe(sim),
)

test.each([
  [0, ''],
  [1, '1 freelancer não aparece aqui — quem trabalha por diária fica em DP → Freelancers.'],
  [2, '2 freelancers não aparecem aqui — quem trabalha por diária fica em DP → Freelancers.'],
])('com %i escondidos', (n, aviso) => expect(avisoDeFreelancersOcultos(n)).toBe(aviso))

// Whole names and their pieces are looked up first, then fragments such as "experiencia". "CLT" is
// a piece of two types, and the first listed wins. "Prazo determinado" matches no whole name, so
// it stays empty.
test.each([
  ['CLT - Contrato Experiência', 'CLT - Contrato Experiência'],
  ['clt - efetivo', 'CLT - Prazo Indeterminado'],
  ['CLT', 'CLT - Prazo Indeterminado'],
  ['Menor Aprendiz', 'Jovem Aprendiz'],
  ['Estagiária', 'Estágio'],
  ['Contrato de experiência (45 dias)', 'CLT - Contrato Experiência'],
  ['PJ', 'PJ / Terceirizado'],
  ['Prazo determinado', ''],
  ['Diarista', ''],
])('na planilha, “%s” é o vínculo “%s”', (texto, vinculo) => expect(lerVinculo(texto)).toBe(vinculo))
