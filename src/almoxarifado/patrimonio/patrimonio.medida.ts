/*
 * Measures how the panel's indicators scale, by timing a collection of 5.000 bens against one of
 * 500. Ten times the bens should cost about ten times as much; a limit of 12 leaves little room,
 * and quadratic work would approach 100.
 */
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Ativo } from '../tipos'
import { indicadoresDoAcervo } from './indicadoresDoAcervo'

const AGORA = Date.parse('2026-01-01T12:00:00Z')
const ctx = { agoraMs: AGORA, pessoasDesligadas: new Set<string>(), vencimentosDe: () => [] }

/**
 * The remainders mix the cases: every ninth bem is written off, every fourth is with a person, and
 * holders number a fifth of the bens.
 */
const acervo = (quantos: number): Ativo[] =>
  Array.from({ length: quantos }, (_, i) => ({
    id: `b${i}`,
    patrimonio: `PAT-${i}`,
    categoria: `Tipo ${i % 40}`,
    valorAquisicaoCentavos: 100_00,
    dataAquisicao: '2024-05-10',
    garantiaAte: i % 3 ? '2026-02-01' : '',
    estado: i % 9 ? 'em-uso' : 'baixado',
    posseTipo: i % 4 ? 'posto' : 'pessoa',
    posseId: `p${i % (quantos / 5)}`,
    posseNome: `Posto ${i % (quantos / 5)}`,
    vistoEm: '2025-11-01T12:00:00Z',
  }))

export const medir: Medir = async () => {
  const grande = acervo(5_000)
  // Dez empresas pequenas, uma de cada vez: a mesma, repetida, ficaria na memória do processador.
  const pequenos = Array.from({ length: 10 }, () => acervo(500))
  let vez = 0
  const valor = await comparar(
    30,
    () => void indicadoresDoAcervo(grande, ctx),
    () => void indicadoresDoAcervo(pequenos[vez++ % pequenos.length]!, ctx),
  )
  return [{ nome: 'os indicadores de 5.000 bens ÷ 500', valor, limite: 12 }]
}
