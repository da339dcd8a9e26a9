// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, within } from '@testing-library/react'
import { createMemoryRouter, RouterProvider } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { AFaturarPage } from './central/aFaturar/AFaturarPage'

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * The current month, taken from the app's own clock, so the contracts below begin in the month the
 * test runs, whatever the date.
 */
const MES = hoje().slice(0, 7)
const PORQUE = 'É o primeiro mês deste cliente.'

afterEach(cleanup)

test('quem começou este mês acha os seus contratos, justifica-os de uma vez e emite sem nota nem e-mail', async () => {
  const servidor = await abrirServidorDosTestes()
  await servidor.banco.gravar(`${RAIZ}/empresas/e`, { nome: 'Brilho Bom Limpeza Ltda', ativo: true })
  // Each id serves both a client and its contract. The monthly value is 300000 centavos, R$
  // 3.000,00, and 11% INSS withholds R$ 330,00, which is where the net of 2.670,00 expected in
  // triage comes from.
  for (const [id, nome] of Object.entries({ a: 'Aurora', b: 'Bonança' })) {
    await servidor.banco.gravar(`${RAIZ}/clientes/${id}`, { nome })
    await servidor.banco.gravar(`${RAIZ}/contratos/${id}`, {
      clienteId: id,
      empresaId: 'e',
      status: 'Ativo',
      valorMensalCentavos: 3_000_00,
      vigenciaInicio: `${MES}-01`,
      diaVencimento: 10,
      retencoes: { inssRetido: true, inssPct: 11 },
    })
  }
  await entrarNoTeste(servidor, 'Financeiro')
  const pagina = (
    <AuthProvider>
      <ProvedorDeAvisos>
        <AFaturarPage />
      </ProvedorDeAvisos>
    </AuthProvider>
  )
  render(<RouterProvider router={createMemoryRouter([{ path: '*', element: pagina }])} />)
  // Por papel, cada procura percorreria a tela inteira, com três janelas abertas.
  const tocar = async (texto: string) =>
    fireEvent.click((await screen.findAllByText(texto, { selector: 'button' }))[0]!)

  // The month is reached through this button first; the list of two items is checked after it.
  fireEvent.click(await screen.findByText(`Ver ${mesBr(MES)}: 2 contratos`))
  expect((await screen.findByRole('list', { name: 'A faturar' })).childElementCount).toBe(2)

  await tocar('Emitir o mês')
  await tocar('Continuar')
  // Two contracts mean two rounds of triage. The first opens with an empty reason; the second must
  // already hold the text typed in the first, which proves that one justification serves both.
  for (const escrito of ['', PORQUE]) {
    await tocar('Conferir e liberar')
    const triagem = within((await screen.findByText('Em triagem — confira antes de emitir')).closest('[role=dialog]')!)
    // The pattern is anchored at the end and leaves out the currency symbol, so it checks the
    // amount without depending on the spacing before it.
    expect(triagem.getByText('Líquido').nextSibling?.textContent).toMatch(/2\.670,00$/)
    const campo = triagem.getByLabelText(/^Por que pode sair assim/)
    expect(campo).toHaveProperty('value', escrito)
    fireEvent.change(campo, { target: { value: PORQUE } })
    await tocar('Liberar para o lote')
  }
  await tocar('Continuar')
  // Both notices are awaited before the checkboxes are read, since getByLabelText does not wait.
  // With no note issuing and no client e-mail the two options must be disabled, yet both invoices
  // still go out.
  await screen.findByText('Brilho Bom Limpeza Ltda ainda não emite notas por aqui.')
  await screen.findByText(/ainda não tem um e-mail/)
  for (const rotulo of ['Emitir também as notas fiscais', 'Enviar as faturas aos clientes'])
    expect(screen.getByLabelText(rotulo)).toHaveProperty('disabled', true)
  await tocar('Emitir 2 faturas')
  await screen.findByText('2 de 2 sem problema')
})
