/*
 * Checks that the choices offered next time come from the latest batch that recorded any, skipping
 * a newer batch opened without them.
 */
import { outroInstante } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { abrirLoteDeEmissao, lerUltimasEscolhas } from './lotesDeEmissao'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const quem = { uid: servidor.uids.Financeiro, nome: 'Marta' }

test('quem emite o mês encontra marcado o que se marcou no anterior, ainda que depois se emitissem outras faturas', async () => {
  expect(await lerUltimasEscolhas()).toBeUndefined()
  for (const escolhas of [{ notas: true, enviar: false }, { notas: true, enviar: true }, undefined]) {
    await abrirLoteDeEmissao({ competencias: ['2026-10'], total: 1, escolhas }, quem)
    // Batches are read back ordered by their start time, so two must not share the same instant.
    await outroInstante()
  }
  expect(await lerUltimasEscolhas()).toEqual({ notas: true, enviar: true })
})
