/*
 * Stores a demonstration with a fixed seeding date, moves the clock and collects what the start-up
 * says.
 */
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterEach, expect, test, vi } from 'vitest'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { prepararPrimeiraVez } from './primeiraVez'

const servidor = await abrirServidorDosTestes({ demonstracao: true, ambientePadrao: 'alfa' })
afterEach(() => void vi.useRealTimers())

const VELHA =
  'A demonstração é de 04/01/2027. Para trazê-la para hoje, entre como Equipe da plataforma e use "Semear tudo".'

// From the 4th to the 11th is 7 days, still silent; the 12th makes 8 and brings the reminder.
test.each([
  ['2027-01-11', []],
  ['2027-01-12', [VELHA]],
])('ao abrir em %s, uma demonstração de há mais de uma semana diz como se traz para hoje', async (dia, frases) => {
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_DEMONSTRACAO}`, { nome: 'Demonstração', exemplosDe: '2027-01-04' })
  // Only Date is faked, so real timers keep running for the server's own work.
  vi.useFakeTimers({ now: new Date(`${dia}T09:00:00-03:00`), toFake: ['Date'] })
  const ditas: string[] = []
  await prepararPrimeiraVez(servidor, frase => ditas.push(frase))
  expect(ditas).toEqual(frases)
})
