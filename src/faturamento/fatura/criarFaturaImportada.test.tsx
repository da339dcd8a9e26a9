// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useAuth } from '@/sessao/contexto'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Fatura } from '../tipos'
import { criarFaturaImportada } from './criarFaturaImportada'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

// Runs with a signed-in Financeiro user and follows four lines through the import: one paid, one
// open, one repeated and one in a closed month.
test('cada linha entra uma vez, num mês aberto, e o cliente novo só é criado na primeira', async () => {
  await servidor.banco.gravar(`${RAIZ}/contas_financeiras/b`, { apelido: 'Movimento' })
  // Closes the months up to February 2025, so the due date of 2025-03-10 in `linha` falls in an
  // open one.
  await servidor.banco.gravar(`${RAIZ}/config/dp`, { fechadoAte: '2025-02' })
  await entrarNoTeste(servidor, 'Financeiro')
  const { result, unmount } = renderHook(useAuth, { wrapper: AuthProvider })
  // The session loads after the first render; importing before the role arrives would run without
  // the user the test is about.
  await waitFor(() => expect(result.current.ator?.role).toBe('Financeiro'))
  const linha = { contraparte: 'Aurora', descricao: 'Ronda', valorCentavos: 500_00, vencimentoISO: '2025-03-10' }
  // `resto` is spread last and so replaces the defaults. The invoice is read back from the
  // database, to check what was stored.
  const importar = async (chave: string, resto: object) => {
    const destino = { origem: 'erp', contaBancariaId: 'b' }
    const id = await criarFaturaImportada(
      { ...linha, chave, documento: '11222333000181', pago: false, ...resto },
      destino,
    )
    return (await servidor.banco.ler<Fatura>(`${RAIZ}/faturas/${id}`))!
  }

  // No payment date is given, and the due date is expected in its place.
  const paga = await importar('1', { pago: true, referencia: 'NF 9' })
  expect(paga).toMatchObject({
    status: 'Paga',
    valorPagoCentavos: 500_00,
    dataPagamento: '2025-03-10',
    contaBancariaId: 'b',
    observacao: 'Importado do ERP · ref.: NF 9',
  })
  // The same CNPJ with punctuation must find the client of the first line. The account is left out
  // because nothing has been received yet.
  const aberta = await importar('2', { documento: '11.222.333/0001-81' })
  expect([aberta.status, aberta.contaBancariaId, aberta.clienteId]).toEqual(['Emitida', undefined, paga.clienteId])
  // The same key is refused.
  await expect(importar('2', {})).rejects.toThrow('já foi importada')
  // The competence decides, not the due date: February is closed although the invoice falls due in
  // March.
  await expect(importar('3', { competenciaISO: '2025-02-01' })).rejects.toThrow('02/2025 está FECHADA')
  unmount()
})
