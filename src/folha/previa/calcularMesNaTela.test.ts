/*
 * Checks that the payroll split among workers equals the one calculated in one go, both when the
 * workers finish and when they break midway. The real worker module is loaded into the test
 * process behind stubbed globals, and a fake `Worker` class passes messages to it and back.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { criarMemoriaPorPessoa } from '@/ponto/frequencia/memoriaPorPessoa'
import { calcularMesDeUmaVez, type LinhaDoMes } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import type { ContaDaParte } from '../calculo/partesDoMes'
import { calcularMesNaTela } from './calcularMesNaTela'

/**
 * With 650 people at 300 per worker, and 4 cores stubbed below, the split uses two workers. Below
 * 600 people to calculate there would be only one.
 */
const TODOS = Array.from({ length: 650 }, (_, i): Funcionario => {
  const id = String(i).padStart(4, '0')
  const comum = { id, nome: `Pessoa ${id}`, cargo: 'Vigilante', salarioCentavos: 2_000_00 + i, admissao: '2024-01-10' }
  return { ...comum, status: 'Ativo', vinculo: i % 100 === 7 ? 'Freelancer' : 'CLT' }
})
const contexto = contextoDoAcervo(colecao => (colecao === 'funcionarios' ? TODOS : []) as never[], {
  competencia: '2026-11',
  empresaId: null,
  hoje: '2026-12-01',
})

let atender: (evento: { data: unknown }) => void
beforeAll(async () => {
  vi.stubGlobal('navigator', { hardwareConcurrency: 4 })
  vi.stubGlobal('addEventListener', (_: string, ouvir: typeof atender) => {
    atender = ouvir
  })
  // Imported only after the stubs, because the module registers its listener while loading and
  // `atender` is captured at that moment.
  await import('./trabalhadorDaPrevia')
  return () => vi.unstubAllGlobals()
})

/** O código do trabalhador, sem outra linha: as mensagens passam copiadas, e uma delas pode não chegar. */
const trabalhadorQueCaiNa = (entrega: number) =>
  class {
    onmessage = (_: { data: ContaDaParte[] | null }) => {}
    onerror = (_: { message: string }) => {}
    terminate = () => {}
    postMessage(parte: unknown) {
      const data = structuredClone(parte)
      setTimeout(() => {
        let entregues = 0
        // Replaced just before each part is handled, because the fake workers share a single
        // global `postMessage`. With `entrega` at 3, two messages arrive and the third becomes an
        // error.
        vi.stubGlobal('postMessage', (contas: ContaDaParte[] | null) => {
          if (++entregues < entrega) this.onmessage({ data: structuredClone(contas) })
          else this.onerror({ message: 'sem memória' })
        })
        atender({ data })
      })
    }
  }

test.each([
  ['inteiros', Number.POSITIVE_INFINITY],
  ['que caem no meio', 3],
])('com trabalhadores %s, a folha é a mesma, e as primeiras pessoas chegam antes e na ordem', async (_, entrega) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('Worker', trabalhadorQueCaiNa(entrega))
  const chegadas: string[][] = []
  const mes = await calcularMesNaTela(contexto, {
    memoria: criarMemoriaPorPessoa<LinhaDoMes>(),
    sinal: new AbortController().signal,
    aoTerAsPrimeiras: ({ pessoas }) => chegadas.push(pessoas.map(({ func }) => func.id)),
  })
  const inteiro = calcularMesDeUmaVez(contexto)
  expect(mes).toEqual(inteiro)
  const ids = inteiro.pessoas.map(({ func }) => func.id)
  // Without this, the loop below would pass even if no partial result had ever arrived.
  expect(chegadas.length).toBeGreaterThan(0)
  for (const primeiras of chegadas) expect(primeiras).toEqual(ids.slice(0, primeiras.length))
})
