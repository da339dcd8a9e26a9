/*
 * Checks which office's account each category gets when June is exported in October, after the
 * company moved from one office to another in July. Both offices' accounts go in as one chained
 * list, and the cases vary who answers for the company now and whose accounts the earlier lot
 * used.
 */
import { expect, test } from 'vitest'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { encadear } from '@/data/contador/vigencia'
import { contasDoMes } from './contasDoMes'
import { deParaPublicado } from './paraTestes'

const conta = (seq: number, quem: string, categoria: string, codigo: string, inicio: string) =>
  ({
    ...deParaPublicado(quem, 'sul', categoria, codigo),
    id: `v${seq}`,
    loteId: `l${seq}`,
    seq,
    vigencia: { inicio, fim: null },
  }) as unknown as ValorDoContador

const DO_ANTIGO = [
  conta(1, 'antigo', 'aluguel', '100', '2026-01-01'),
  conta(2, 'antigo', 'energia', '200', '2026-01-01'),
  // A primeira conta da água é do mês em que o escritório mudou, e o novo pôs a sua no mesmo lugar.
  conta(3, 'antigo', 'agua', '300', '2026-07-01'),
]
const DO_NOVO = [
  conta(4, 'novo', 'aluguel', '4.1', '2026-07-01'),
  conta(5, 'novo', 'agua', '4.3', '2026-07-01'),
  conta(6, 'novo', 'gas', '4.4', '2026-07-01'),
  conta(7, 'novo', 'aluguel', '5.1', '2026-10-01'),
]
/**
 * The earlier lot records whose accounts it used, and that record outweighs the current office.
 */
const saiu = (...contasDe: string[]) => [{ numero: 3, contasDe }]

test.each([
  ['nunca saiu', ['novo'], [], ['4.1', undefined, '4.3', '4.4'], false],
  ['já saiu com as contas do antigo', ['novo'], saiu('antigo'), ['100', '200', '300', '4.4'], true],
  ['o antigo ainda atende', ['antigo', 'novo'], saiu('antigo'), ['100', '200', '300', '4.4'], false],
  ['ninguém responde pela empresa', [], [], ['100', '200', '4.3', '4.4'], false],
])('as contas de junho, em outubro, se %s', (_, responsaveis, anteriores, esperadas, deOutroEscritorio) => {
  // In the first case rent gets 4.1, the earliest account after June, not the newer 5.1. In the
  // second, gas falls back to 4.4 because the old office never had one.
  const valores = encadear([...DO_ANTIGO, ...DO_NOVO])
  const pedido = { empresaId: 'sul', competencia: '2026-06', hoje: '2026-10-20', valores, responsaveis, anteriores }
  const { contaDe, ...resto } = contasDoMes(pedido)
  expect(['aluguel', 'energia', 'agua', 'gas'].map(contaDe)).toEqual(esperadas)
  expect(resto.deOutroEscritorio).toBe(deOutroEscritorio)
})
