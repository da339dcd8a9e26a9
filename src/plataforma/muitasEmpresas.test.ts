/*
 * Checks upper bounds on writes, commands and plans with two groups, of 2 and 30 companies, opened
 * once on the same test PostgreSQL and shared by the tests. Order matters for `poucas`: the test
 * of a single punch needs the very first one, so it comes before the test that sends a hundred.
 */
import { MuitasEmpresas } from '@ferramentas/medidas/muitasEmpresas'
import { abrirPostgresDeTeste, type PostgresDeTeste } from '@nuvem/servidor/armazem/postgresDeTeste'
import { afterAll, beforeAll, expect, test } from 'vitest'

const POUCAS = 2
const MUITAS = 30

let postgres: PostgresDeTeste
let poucas: MuitasEmpresas
let muitas: MuitasEmpresas
beforeAll(async () => {
  postgres = await abrirPostgresDeTeste()
  poucas = await MuitasEmpresas.abrir(postgres, POUCAS)
  muitas = await MuitasEmpresas.abrir(postgres, MUITAS)
})
afterAll(async () => {
  // When the setup fails halfway, what was not opened is still undefined, and `?.` skips it.
  await Promise.all([poucas?.fechar(), muitas?.fechar()])
  await postgres?.parar()
})

test('abrir o servidor não pergunta nada a cada empresa', () => {
  // The groups differ by 28 companies, so even one command for each company would reach 28 and
  // fail.
  expect(muitas.comandosAoAbrir - poucas.comandosAoAbrir).toBeLessThan(MUITAS - POUCAS)
})

test('onde nada se passa não se grava nada de minuto a minuto, e do que o servidor grava nada se lembra no dia seguinte', async () => {
  const { minuto, quartoDeHora } = await muitas.emSossego()
  expect(minuto.nasEmpresas).toBe(0)
  // At most four writes for each company: 120 for the 30.
  expect(quartoDeHora.nasEmpresas).toBeLessThanOrEqual(4 * MUITAS)
  expect(await muitas.lembradasAmanha()).toBe(0)
})

test('uma batida custa no máximo quatro gravações a quem ainda não tem a vez dos gatilhos, e três a quem a tem', async () => {
  const [primeira, segunda] = [await poucas.umaBatida(), await poucas.umaBatida()]
  expect(primeira.gravacoes).toBeLessThanOrEqual(4)
  expect(segunda.gravacoes).toBeLessThanOrEqual(3)
  expect(segunda.comandos).toBeLessThanOrEqual(26)
})

test('de cem batidas ao mesmo tempo, cada uma custa no máximo duas gravações e um plano do PostgreSQL', async () => {
  const { gravacoes, planos } = await poucas.deUmaVez(100)
  expect(gravacoes).toBeLessThanOrEqual(2)
  expect(planos).toBeLessThanOrEqual(1)
})

test('à hora cheia, quem bate o ponto espera no máximo pelo quádruplo das gravações', async () => {
  const { emSossego, aHoraCheia } = await muitas.ateAResposta()
  expect(aHoraCheia).toBeLessThanOrEqual(4 * emSossego)
})
