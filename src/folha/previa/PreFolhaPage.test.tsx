// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import type { Permissoes } from '@/sessao/tipos'
import { EmpresaProvider } from '@/shell/empresa/EmpresaProvider'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { PreFolhaPage } from './PreFolhaPage'

/**
 * Started once and shared by both cases, so what the first one writes is still there for the
 * second.
 */
const servidor = await abrirServidorDosTestes()
// Unmounts the page between cases; otherwise the second would find the first one's button and menu
// as well.
afterEach(cleanup)

// Each row gives the text for the title, the permissions to store, and whether the complete items
// should appear.
test.each<[string, Permissoes, boolean]>([
  ['um cliente', { clientesPermitidos: ['porto'] }, false],
  ['uma empresa, e os postos todos dela,', { empresasPermitidas: ['norte'] }, true],
])('quem só vê %s manda para fora, e corrige, só o que vê por inteiro', async (_, permissoes, inteira) => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  await gravar('empresas/norte', { nome: 'Norte' })
  // Ana has no escala, which is what the warning checked at the end depends on.
  await gravar('funcionarios/ana', {
    nome: 'Ana',
    empresaId: 'norte',
    admissao: '2020-01-02',
    salarioCentavos: 3000_00,
  })
  // Stored before signing in and rendering, so the page starts with this case's permissions.
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${servidor.uids.RH}`, { permissoes })
  await entrarNoTeste(servidor, 'RH')
  render(
    <MemoryRouter initialEntries={['/app/prefolha?mes=2026-11&checkup=aberto']}>
      <AuthProvider>
        <EmpresaProvider>
          <ProvedorDeAvisos>
            <PreFolhaPage />
          </ProvedorDeAvisos>
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
  // findByRole waits for the button, because session and data load asynchronously.
  fireEvent.click(await screen.findByRole('button', { name: /^Mais ações da folha/ }))
  const menu = screen.getByRole('menu').textContent
  // Expected in both cases, which also proves the menu has content before the absence of other
  // items is checked.
  expect(menu).toContain('Enquadrar os cargos')
  for (const arquivo of ['Arquivo do contador', 'Planilha de compra do VT'])
    expect(menu?.includes(arquivo)).toBe(inteira)
  // queryByText gives null instead of throwing, so the same line covers presence and absence.
  expect(!!screen.queryByText(/sem escala que deixe apurar as faltas/)).toBe(inteira)
})
