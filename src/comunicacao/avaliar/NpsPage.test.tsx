// @vitest-environment happy-dom

import { criarDocumento, documentoPorCaminho } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import { NpsPage } from './NpsPage'
import { tomDaNota } from './notas'
import type { AvaliacaoDoPosto } from './tipos'

/**
 * One server and one database serve all the tests here, and nothing in this code empties them in
 * between. What one test saves is still there for the next, so the exact counts below hold only
 * because the registering test runs before anything else has added an evaluation.
 */
const servidor = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
const { banco } = servidor
await banco.gravar(`${RAIZ}/postos/doca`, { nome: 'Doca', clienteId: 'c1' })
// No post called "apagado" is ever written, so this row has to fall back to the generic name
// "Posto". The score 0 also makes sure that zero is shown as a number and not dropped as if it
// were empty.
await banco.gravar(`${RAIZ}/feedbacks/antiga`, { postoId: 'apagado', nota: 0, data: agoraEmISO() })
afterEach(cleanup)

/**
 * Signs in before rendering, then mounts the page inside the providers it depends on. The returned
 * page carries the signed-in client's own database handle, which the last test needs.
 */
async function abrirTela(endereco = '/app/nps') {
  const pagina = await entrarNoTeste(servidor, 'Operacional')
  render(
    <MemoryRouter initialEntries={[endereco]}>
      <AuthProvider>
        <ProvedorDeAvisos>
          <NpsPage />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  return pagina
}
const tocar = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
/**
 * Reads through the server's handle, so it counts what was really stored and not what the list
 * displays.
 */
const guardadas = () => banco.buscar<AvaliacaoDoPosto>(`${RAIZ}/feedbacks`)

test.each([
  [0, 'grave'],
  [6, 'grave'],
  [7, 'atencao'],
  [8, 'atencao'],
  [9, 'ok'],
])('a nota %i tem o tom "%s"', (nota, tom) => expect(tomDaNota(nota)).toBe(tom))

test('sem o posto nada se grava; registrada, a avaliação entra na lista e o formulário volta ao começo', async () => {
  await abrirTela()
  await screen.findByText(/· 1 avaliação no período/)
  const lista = screen.getByRole('list', { name: 'Avaliações' })
  expect(within(lista).getByRole('listitem').textContent).toMatch(/^Posto.*0$/)

  // A score is picked but the post is still empty, so the form stops at its check and the
  // collection keeps only the seeded record.
  tocar('8')
  tocar('Registrar NPS')
  expect(await guardadas()).toHaveLength(1)

  fireEvent.click(screen.getByRole('combobox', { name: /Posto/ }))
  fireEvent.click(await screen.findByRole('option', { name: 'Doca' }))
  tocar('Registrar NPS')
  await screen.findByText('Avaliação NPS registrada!')
  await screen.findByText(/· 2 avaliações no período/)
  expect(within(lista).getAllByRole('listitem')[0]!.textContent).toMatch(/^Doca.*8$/)
  // The form goes back to 10 only after the save has finished, which may come later than the
  // message on screen, so the test waits for it.
  await waitFor(() => expect(screen.getByRole('button', { name: '10' }).getAttribute('aria-pressed')).toBe('true'))
  expect(screen.getByRole('combobox', { name: /Posto/ }).textContent).toBe('Posto avaliado...')
})

test('um período ao contrário não mostra avaliações, nem diz que não há nenhuma', async () => {
  // The range runs from today back to three days ago, so its start comes after its end.
  await abrirTela(`/app/nps?de=${hoje()}&ate=${somarDias(hoje(), -3)}`)
  await screen.findByText(/período ao contrário/)
  expect(screen.queryAllByRole('listitem')).toEqual([])
  expect(screen.queryByText(/Nenhuma avaliação/)).toBeNull()
})

test('uma nota fora da escala não entra nem por fora da tela', async () => {
  const pagina = await abrirTela()
  // The write goes through the signed-in client, not the server handle used for seeding. The post
  // exists and the date is current; only the score, one above the top of the scale, is out of
  // range.
  const nova = documentoPorCaminho(pagina.banco, `${RAIZ}/feedbacks/fora`)
  const fora = criarDocumento(nova, { postoId: 'doca', nota: 11, data: agoraEmISO() })
  await expect(fora).rejects.toMatchObject({ code: 'permission-denied' })
})
