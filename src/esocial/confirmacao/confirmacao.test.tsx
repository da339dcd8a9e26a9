// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { EventoEsocial } from '../tipos'
import { pedidoDaAcao } from './pedidoDaAcao'
import { useAcoesDoEsocial } from './useAcoesDoEsocial'

/**
 * Signs in once, before the tests are registered; the tests that write events share this
 * `servidor`, and `cleanup` below clears only the rendered screen, not what was written there.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
afterEach(cleanup)

/**
 * The defaults make an S-2200 draft in production, so a test spells out only what its case depends
 * on.
 */
const evento = (id: string, resto: Partial<EventoEsocial> = {}): EventoEsocial => ({
  id,
  codigo: 'S-2200',
  situacao: 'rascunho',
  ambiente: 'producao',
  empresaId: 'norte',
  rotulo: 'Ana',
  ...resto,
})

/**
 * The hook returns the window as an element and does not place it, so a host has to render
 * `janela` for the dialog to appear.
 */
function Tela({ acao, eventos }: { acao: string; eventos: EventoEsocial[] }) {
  const { pedir, janela } = useAcoesDoEsocial(() => 'Norte')
  return (
    <>
      <button type="button" onClick={() => pedir(acao, eventos)}>
        abrir
      </button>
      {janela}
    </>
  )
}

async function abrir(acao: string, eventos: EventoEsocial[]) {
  render(
    <AuthProvider>
      <ProvedorDeAvisos>
        <Tela acao={acao} eventos={eventos} />
      </ProvedorDeAvisos>
    </AuthProvider>,
  )
  fireEvent.click(await screen.findByText('abrir'))
}

// 1201 events need ceil(1201 / 500) = 3 requests, and the last one carries the 201 left over.
test('aprova em grupos de 500, e o reenvio diz quantos voltam como estavam', () => {
  const muitos = Array.from({ length: 1201 }, (_, i) => evento(`e${i}`))
  expect(
    pedidoDaAcao('aprovar', muitos)
      .pedido('')
      .map(({ eventoIds }) => eventoIds?.length),
  ).toEqual([500, 500, 201])
  // One event of each kind gives the mixed text, with 2 - 1 = 1 event going back unchanged.
  // Marking the admission as a retificação takes it out of the rebuilt ones, so the count falls to
  // zero and the text for "same content" is used.
  const doMes = evento('b', { codigo: 'S-1200' })
  expect(pedidoDaAcao('reenviar', [evento('a'), doMes]).texto).toContain('os outros 1 voltam')
  expect(pedidoDaAcao('reenviar', [evento('a', { operacao: 'retificacao' }), doMes]).texto).toMatch(/^2 eventos voltam/)
})

test('o que vai à produção o diz no título', async () => {
  await abrir('aprovar', [evento('a')])
  expect(screen.getByRole('dialog', { name: 'Aprovar e enviar — PRODUÇÃO' }).textContent).toContain(
    'Norte — Produção: 1 evento',
  )
})

// Only the waiting admission is written to the database; the discarded S-1000 is just passed in,
// since this test reads the warning and never confirms.
test('quem descarta um cadastro da empresa sabe o que vai seguir sem ele', async () => {
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/esocial_eventos/admissao`, {
    ...evento('admissao', { situacao: 'aguardando_dependencia' }),
    dependeDe: ['empregador'],
  })
  await abrir('descartar', [evento('empregador', { codigo: 'S-1000' })])
  await screen.findByText(/^1 evento espera por este cadastro e vai seguir: descarte só se o governo já o tem/)
})

// Only `a` exists at first, so `b` and `c` fail with the same message, which is grouped as (×2).
test('com falhas a janela fica aberta, e confirmar de novo tenta só o que falhou', async () => {
  const gravar = (id: string) => servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/esocial_eventos/${id}`, evento(id))
  await gravar('a')
  await servidor.banco.gravar(`orgs/${AMBIENTE_DE_TESTE}/esocial_eventos/espera`, {
    ...evento('espera', { codigo: 'S-1200', situacao: 'aguardando_dependencia' }),
    dependeDe: ['a'],
  })
  await abrir('descartar', [evento('a'), evento('b'), evento('c')])
  await screen.findByText(/^1 evento desta pessoa espera por ela e vai seguir: descarte só se o governo/)
  const botao = () => screen.getByRole<HTMLButtonElement>('button', { name: 'Descartar' })
  const escrever = (value: string) => fireEvent.change(screen.getByLabelText(/^Motivo/), { target: { value } })
  // Six characters as typed but four without the trailing spaces, while `engano` has six letters
  // and is accepted: the raw length alone must not enable the button.
  escrever('erro  ')
  expect(botao().disabled).toBe(true)
  escrever('engano')
  fireEvent.click(botao())
  await screen.findByText(/1 de 3 feito\. 2 não foram .* Este evento não existe mais\. \(×2\)/)

  // With `b` and `c` now written, the second confirmation sends two requests, not three; the (2)
  // in the notice proves that `a` was not sent again.
  await Promise.all(['b', 'c'].map(gravar))
  fireEvent.click(botao())
  await screen.findByText('Descartar: pedido aceito pelo servidor (2).')
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
})
