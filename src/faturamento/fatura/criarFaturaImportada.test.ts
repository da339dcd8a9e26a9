/*
 * Checks that importing invoices for a client not yet registered creates that client once, even
 * with two imports at the same time. The client has no CNPJ here, so the name alone has to match.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import type { Cliente } from '@/cadastro/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { Fatura } from '../tipos'
import { criarFaturaImportada } from './criarFaturaImportada'

const { servidor } = await entrarNoAmbienteDeTeste()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

test('dois importam faturas do mesmo cliente novo, sem CNPJ: ele é um só', async () => {
  const importar = (chave: string, contraparte: string) =>
    criarFaturaImportada(
      { chave, contraparte, descricao: 'Portaria', valorCentavos: 900_00, vencimentoISO: '2026-12-10', pago: false },
      { origem: 'planilha' },
    )
  // Started together so that neither can count on the other's client being there. The names differ
  // in case and accent, yet must count as the same.
  await Promise.all([importar('a', 'Condomínio Sol'), importar('b', 'CONDOMINIO SOL')])
  const clientes = await servidor.banco.buscar<Cliente>(`${RAIZ}/clientes`)
  expect(clientes).toHaveLength(1)
  const faturas = await servidor.banco.buscar<Fatura>(`${RAIZ}/faturas`)
  expect(faturas.map(({ clienteId }) => clienteId)).toEqual([clientes[0]!.id, clientes[0]!.id])

  // Quem mudou de nome já é outro: o nome volta a estar livre.
  await servidor.banco.atualizar(`${RAIZ}/clientes/${clientes[0]!.id}`, { nome: 'Condomínio Lua' })
  // The old name no longer finds the renamed client, so a second one is created.
  await importar('c', 'Condomínio Sol')
  expect(await servidor.banco.contar(`${RAIZ}/clientes`)).toBe(2)
})
