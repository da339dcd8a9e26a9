// @vitest-environment happy-dom
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { GruposDaAgenda } from './GruposDaAgenda'

/**
 * Awaited at module level, so the session exists before the test body runs. The test also writes
 * through servidor directly, to play the colleague.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('quem renomeia um grupo não apaga a descrição que um colega lhe deu enquanto isso', async () => {
  const grupo = { nome: 'Síndicos', descricao: null }
  const caminho = `orgs/${AMBIENTE_DE_TESTE}/assinaturas_grupos/g`
  await servidor.banco.gravar(caminho, grupo)
  render(<GruposDaAgenda grupos={[{ id: 'g', ...grupo }]} contatos={[]} />, { wrapper: ProvedorDeAvisos })
  fireEvent.click(screen.getByRole('button', { name: 'Renomear Síndicos' }))
  // The screen still holds the group it was rendered with, whose descricao is null. A save that
  // sent the whole group back would put that null over the new text.
  await servidor.banco.atualizar(caminho, { descricao: 'Dos prédios do centro' })
  fireEvent.change(await screen.findByLabelText(/^Nome/), { target: { value: 'Síndicos do centro' } })
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  // The form closes only after a successful save, so once it is gone the record can be read.
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(await servidor.banco.ler(caminho)).toMatchObject({
    nome: 'Síndicos do centro',
    descricao: 'Dos prédios do centro',
  })
})
