// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FaturasDoClientePage } from './FaturasDoClientePage'

const servidor = await abrirServidorDosTestes()
/**
 * Puts the path under the test organisation, so the calls below name only the collection and the
 * id.
 */
const gravar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)

test('o cliente lê as suas faturas como o link dele as diz, e não como o escritório as cobra', async () => {
  // The three invoices share value, client and a due date five days ago, so differences between
  // their rows can come only from the agreed due rule or the dispute.
  const emitida = { status: 'Emitida', clienteId: 'c', valorCentavos: 700_00, dataVencimento: somarDias(hoje(), -5) }
  const condicao = { tipo: 'apos-atesto', dias: 30 }
  const vencimentoPor = { condicao, regra: '30 dias após o atesto', estimado: true }
  await gravar('faturas/1', { ...emitida, numero: '1', vencimentoPor })
  await gravar('faturas/2', {
    ...emitida,
    numero: '2',
    contestacao: { em: hoje(), por: 'Sol', motivo: 'Faltou gente' },
  })
  await gravar('faturas/3', { ...emitida, numero: '3' })
  // The page takes a client's id from the user's profile, so without this link it would show its
  // "not linked" message instead of the invoices.
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${servidor.uids.Cliente}`, { clienteId: 'c' })
  await entrarNoTeste(servidor, 'Cliente')
  render(
    <MemoryRouter>
      <AuthProvider>
        <FaturasDoClientePage />
      </AuthProvider>
    </MemoryRouter>,
  )
  // findByText waits for the row to arrive after login and loading. Going up to the table row lets
  // one assertion cover several cells.
  const linhaDe = async (numero: string) => (await screen.findByText(`nº ${numero}`)).closest('tr')?.textContent
  // The estimated date has already passed, yet the rule must appear twice, in the due column and
  // in the situation, with no talk of delay.
  expect(await linhaDe('1')).toMatch(/30 dias após o atesto.*Vence 30 dias após o atesto/)
  expect(await linhaDe('2')).toContain('Em análise')
  // The plain invoice is the control: with the same date and neither rule nor dispute, it does
  // count as overdue.
  expect(await linhaDe('3')).toContain('Vencida há 5 dias')
})
