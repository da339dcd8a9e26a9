/*
 * Runs the crossing of shortages and promises on small hand-made lines, with today fixed as 10
 * March 2026. The table checks one line at a time, both its three counts and its sentence. The
 * later tests check order, totals and orphans over several lines, then the date helpers.
 */
import { expect, test } from 'vitest'
import type { PromessaDeFalta } from '../tipos'
import {
  cruzarFaltasComPromessas,
  dataCurtaDaFalta,
  diaDaquiA,
  prazoDoMotivoDeFalta,
  textoDaFalta,
  totaisDasFaltas,
} from './patrimonioFaltas'

const HOJE = '2026-03-10'
/**
 * The quantity is taken as unknown and cast, so a case can pass text or undefined where the type
 * wants a number.
 */
const promessa = (quantidade: unknown, prazo: string, resto: Partial<PromessaDeFalta> = {}): PromessaDeFalta => ({
  id: 'f',
  postoId: 'p',
  categoria: 'Rádio HT',
  motivo: 'outro',
  detalhe: null,
  situacao: 'aberta',
  quantidade: quantidade as number,
  prazo,
  ...resto,
})
const radios = (previsto: number, real: number) => ({ categoria: 'Rádio HT', previsto, real })
const vencida = promessa(2, '2026-03-09')

// In the first case 3 are missing: the overdue 2 are taken first, and the 5 promised for today can
// cover only the 1 left. In the fourth, '2,5' and undefined both count as 0 units.
test.each<
  [ReturnType<typeof radios>, PromessaDeFalta[], [vencidos: number, justificados: number, sem: number], string]
>([
  [radios(4, 1), [vencida, promessa(5, HOJE)], [2, 1, 0], 'faltam 3 · 2 com prazo VENCIDO · 1 justificado até 10/03'],
  [radios(4, 4), [vencida], [0, 0, 0], ''],
  [radios(4, 5), [], [0, 0, 0], ''],
  [radios(3, 0), [promessa('2,5', HOJE), promessa(undefined, HOJE)], [0, 0, 3], 'faltam 3 · 3 sem justificativa'],
  [
    radios(3, 0),
    [promessa('2.7', '2027-01-05', { categoria: ' radio  ht' }), { ...vencida, situacao: 'resolvida' }],
    [0, 2, 1],
    'faltam 3 · 2 justificados até 05/01/27 · 1 sem justificativa',
  ],
])('o que falta e o que se prometeu (%#)', (linha, promessas, contas, texto) => {
  const [cruzada] = cruzarFaltasComPromessas([linha], promessas, HOJE)
  expect([cruzada!.vencidos, cruzada!.justificados, cruzada!.semJustificativa]).toEqual(contas)
  expect(textoDaFalta(cruzada!, HOJE)).toBe(texto)
})

test('o mais urgente vem primeiro, e a promessa de um tipo que já não se espera fica órfã', () => {
  const linha = (categoria: string, previsto: number) => ({ categoria, previsto, real: 0 })
  const promessas = [
    promessa(1, '2026-03-01', { categoria: 'Celular' }),
    promessa(1, HOJE, { categoria: 'Câmera' }),
    promessa(1, HOJE, { categoria: 'Detector', chave: 'detector' }),
  ]
  // Index 2 is Rádio HT, which lacks 3 and so precedes Bebedouro, which lacks 1, though neither
  // has a promise.
  const linhas = ['Câmera', 'Bebedouro', 'Rádio HT', 'Celular'].map((tipo, i) => linha(tipo, i === 2 ? 3 : 1))
  const cruzadas = cruzarFaltasComPromessas([linha('Geladeira', 0), ...linhas], promessas, HOJE)
  expect(cruzadas.map(({ categoria }) => categoria)).toEqual([
    'Celular',
    'Rádio HT',
    'Bebedouro',
    'Câmera',
    'Geladeira',
  ])
  expect(totaisDasFaltas(cruzadas, promessas)).toEqual({
    vencidos: 1,
    justificados: 1,
    semJustificativa: 4,
    orfas: [promessas[2]],
  })
})

test('prazos e dias', () => {
  // The expected days show that at 02:00 UTC it is still 9 March in the business zone: 9 + 7 gives
  // 16.
  const agora = Date.parse('2026-03-10T02:00:00Z')
  expect([
    prazoDoMotivoDeFalta('fornecedor-atrasou', agora),
    prazoDoMotivoDeFalta('?', agora),
    diaDaquiA(agora),
  ]).toEqual(['2026-03-16', '2026-03-24', '2026-05-08'])
  expect(dataCurtaDaFalta('em breve', HOJE)).toBe('em breve')
})
