/*
 * Builds 36 sample evaluations for the demonstration data, spread backwards in time from the given
 * day and tied to posts generated earlier.
 */
import { somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { Posto } from '@/escalas/tipos'
import type { AvaliacaoDoPosto } from './tipos'

const QUANTAS = 36
const DIAS = 75
/**
 * Repeats every twelve records: the thirteenth takes 10 again.
 */
const NOTAS = [10, 9, 10, 8, 9, 7, 10, 9, 6, 8, 9, 3]

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas/postos'],
  gerar(hoje, acervo) {
    const postos = acervo<Posto & { id: string }>('postos')
    // Without posts there is nothing to draw from, so no evaluations are generated.
    if (!postos.length) return []
    return Array.from({ length: QUANTAS }, (_, i) => {
      const sorteio = criarSorteio(`avaliação ${i}`)
      // The first record falls on yesterday; the last, with `i` at 35, gives 72 and falls 73 days
      // back.
      const dia = somarDias(hoje, -1 - Math.floor((i * DIAS) / QUANTAS))
      return documento<AvaliacaoDoPosto>('feedbacks', {
        id: `avaliacao-${i + 1}`,
        postoId: sorteio.um(postos).id,
        nota: NOTAS[i % NOTAS.length]!,
        data: paraISO(`${dia}T${String(sorteio.inteiro(9, 17)).padStart(2, '0')}:30:00`),
      })
    })
  },
}
