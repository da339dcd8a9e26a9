/*
 * Checks, against the test environment's server, that notes on one invoice by several people add
 * up, and that a note cannot be stored under another invoice's id. The top-level await enters the
 * environment first, because RAIZ needs the current organisation.
 */
import { expect, test } from 'vitest'
import { setItem } from '@/data/gravacao/itens'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Fatura } from '../tipos'
import { gravarAcompanhamento } from './acompanhamento'

const { servidor } = await entrarNoAmbienteDeTeste('Financeiro')
const RAIZ = `orgs/${lerOrgIdAtual()}`
const FATURA = { id: 'f1', clienteId: 'c1' } as Fatura

test('dois anotam a mesma fatura, e nenhum vê o que o outro combinou: fica tudo', async () => {
  await servidor.banco.gravar(`${RAIZ}/faturas/f1`, { clienteId: 'c1', status: 'Emitida' })
  const pausa = { pausada: true, pausaAte: '2026-12-10' }
  // Both pass an empty object as what they had seen, like two people who opened the invoice before
  // either saved. Each write must carry just its own changes, or the later one would erase the
  // other's.
  await Promise.all([
    gravarAcompanhamento(FATURA, {}, pausa, 'Marta'),
    gravarAcompanhamento(FATURA, {}, { promessaPara: '2026-12-05' }, 'Nelson'),
  ])
  await gravarAcompanhamento(FATURA, {}, { observacao: 'Liga na véspera ' }, 'Olga')
  const guardado = () => servidor.banco.ler(`${RAIZ}/faturas_cobranca/f1`)
  const doResto = { faturaId: 'f1', clienteId: 'c1', promessaPara: '2026-12-05', observacao: 'Liga na véspera' }
  expect(await guardado()).toMatchObject({ ...pausa, ...doResto })
  // Ending the pause must also clear its date: pausaAte was passed along, yet null is stored.
  await gravarAcompanhamento(FATURA, pausa, { ...pausa, pausada: false }, 'Marta')
  expect(await guardado()).toMatchObject({ pausada: false, pausaAte: null, ...doResto })
})

test('o que se combina de uma fatura não se põe no lugar do de outra', async () => {
  for (const id of ['f2', 'f3']) await servidor.banco.gravar(`${RAIZ}/faturas/${id}`, { clienteId: 'c1' })
  const deF2 = { faturaId: 'f2', clienteId: 'c1', pausada: true }
  // The id says f3 and the faturaId says f2, so the write is refused; the same data under f2
  // passes.
  await expect(setItem('faturas_cobranca', 'f3', deF2)).rejects.toMatchObject({ code: 'permission-denied' })
  await setItem('faturas_cobranca', 'f2', deF2)
})
