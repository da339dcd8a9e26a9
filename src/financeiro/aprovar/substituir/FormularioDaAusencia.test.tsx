// @vitest-environment happy-dom

import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { FormularioDaAusencia } from './FormularioDaAusencia'

const servidor = await abrirServidorDosTestes()

// One person for each way of being listed or left out: role of their own, role through a group, no
// role, and role with access switched off.
test('quem aprova compras sem ser do escritório também se ausenta; os outros colaboradores não se listam', async () => {
  const criar = (caminho: string, dados: object) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/${caminho}`, dados)
  const deCompras = { papeisExtras: ['Suprimentos'] }
  await criar('grupos/compras', { nome: 'Compras', permissoes: deCompras })
  const colaborador = { role: 'Colaborador', ativo: true }
  await criar('usuarios/a', { ...colaborador, nome: 'Ana, do almoxarifado', permissoes: deCompras })
  // The group that counts is the second in gruposIds, while grupoId names another one, so a search
  // by grupoId alone would miss Bento.
  await criar('usuarios/b', { ...colaborador, nome: 'Bento, do grupo', grupoId: 'rua', gruposIds: ['rua', 'compras'] })
  await criar('usuarios/c', { ...colaborador, nome: 'Caio, vigilante' })
  // Same permission as Ana: only `ativo: false` keeps Davi out.
  await criar('usuarios/d', { ...colaborador, nome: 'Davi, bloqueado', ativo: false, permissoes: deCompras })
  await entrarNoTeste(servidor, 'Admin')
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <FormularioDaAusencia autorUid={servidor.uids.Admin} ehAdmin existentes={[]} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  fireEvent.click(await screen.findByLabelText(/^Quem vai se ausentar/))
  // Bento depends on the groups being read before the search that finds him, so the test waits for
  // his option before collecting the names.
  await screen.findByRole('option', { name: 'Bento, do grupo' })
  const nomes = screen.getAllByRole('option').map(({ textContent }) => textContent)
  // The names created above carry a comma and the placeholder option doesn't, so the filter sets
  // it aside. The comparison covers the order as well: Ana before Bento.
  expect(nomes.filter(nome => nome?.includes(', '))).toEqual(['Ana, do almoxarifado', 'Bento, do grupo'])
})
