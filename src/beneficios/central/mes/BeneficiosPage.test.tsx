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
import { BeneficiosPage } from './BeneficiosPage'

/**
 * Both cases share this server and write to the same paths, so the second run reuses Ana, her
 * company and her posto.
 */
const servidor = await abrirServidorDosTestes()
// Without unmounting, the second case would also find the text rendered by the first.
afterEach(cleanup)

// The first user is limited to client 'porto', while Ana's posto belongs to 'marinha', so it stays
// out of view. The second sees company 'norte', which employs her. The boolean is the expected
// outcome of every assertion below.
test.each<[string, Permissoes, boolean]>([
  ['um cliente', { clientesPermitidos: ['porto'] }, false],
  ['uma empresa, e os postos todos dela,', { empresasPermitidas: ['norte'] }, true],
])('quem só vê %s manda à operadora só o que conta por inteiro', async (_, permissoes, inteira) => {
  const gravar = (caminho: string, dados: object) =>
    servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  await gravar('empresas/norte', { nome: 'Norte' })
  await gravar('postos/farol', { nome: 'Farol', clienteId: 'marinha' })
  await gravar('funcionarios/ana', { nome: 'Ana', empresaId: 'norte', usaVR: true, admissao: '2020-01-02' })
  await gravar('escalas/ana', { funcionarioId: 'ana', postoId: 'farol', status: 'Ativo', tipoJornada: '5x2' })
  // Permissions are stored before sign-in and render, so the page starts with them.
  await servidor.banco.atualizar(`orgs/${AMBIENTE_DE_TESTE}/usuarios/${servidor.uids.RH}`, { permissoes })
  await entrarNoTeste(servidor, 'RH')
  render(
    <MemoryRouter initialEntries={['/app/vt-vr?beneficio=VR']}>
      <AuthProvider>
        <EmpresaProvider>
          <ProvedorDeAvisos>
            <BeneficiosPage />
          </ProvedorDeAvisos>
        </EmpresaProvider>
      </AuthProvider>
    </MemoryRouter>,
  )
  // This wait lets the loading finish; the queries after it are synchronous and would fail on the
  // placeholder.
  await screen.findAllByText(inteira ? 'Farol' : 'Sem posto entre os que você vê')
  // A Ana não tem convenção nem perfil: só a quem vê o posto dela se pede que o corrija.
  expect(screen.queryAllByText(/1 pessoa com pendência/).length > 0).toBe(inteira)
  // The files entry sits inside this menu, so it has to be opened before its text is read.
  fireEvent.click(screen.getByRole('button', { name: 'Mais ações da lista' }))
  expect(screen.getByRole('menu').textContent?.includes('Arquivos das operadoras')).toBe(inteira)
  expect(!!screen.queryByText(/Seu acesso vê só alguns postos/)).toBe(!inteira)
})
