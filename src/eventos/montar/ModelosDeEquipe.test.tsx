// @vitest-environment happy-dom
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { formularioDoEvento } from './formularioDoEvento'
import { ModelosDeEquipe } from './ModelosDeEquipe'

/**
 * One server is shared by both cases, so each writes its own permissions before signing in.
 */
const servidor = await abrirServidorDosTestes()
afterEach(cleanup)

test.each([
  ['muda, cria e exclui', true],
  ['só muda o que existe', false],
])('quem %s usa os modelos de equipe; guardar e excluir um, só quem o servidor deixa', async (_, tudo) => {
  // Editing is allowed in both cases; only inserting and deleting follow the parameter.
  const acoes = { inserir: tudo, editar: true, excluir: tudo }
  await servidor.banco.atualizar(`orgs/alfa/usuarios/${servidor.uids.Financeiro}`, { permissoes: { acoes } })
  // A null clienteId makes the model general, so it shows even though the component gets no place.
  await servidor.banco.gravar('orgs/alfa/eventos_modelos/sabado', { nome: 'Sábado', vagas: [], clienteId: null })
  await entrarNoTeste(servidor, 'Financeiro')
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <ModelosDeEquipe form={formularioDoEvento(null, '2026-03-14')} local={undefined} aoAplicar={() => {}} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  // Waiting for the model's button matters: counting before the list arrives would find no delete
  // button for the wrong reason.
  await screen.findByRole('button', { name: 'Sábado' })
  // Number turns true into 1 and false into 0, the count of buttons expected.
  for (const name of ['Salvar como modelo', 'Excluir o modelo Sábado'])
    expect(screen.queryAllByRole('button', { name }), name).toHaveLength(Number(tudo))
})
