// @vitest-environment happy-dom

import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { AuthProvider } from '@/shell/inicio/AuthProvider'
import type { Lotacao } from '../tipos'
import { JanelaDeNovaLotacao } from './JanelaDeNovaLotacao'
import { lotacaoDeTeste, POSTOS_DE_TESTE } from './paraTestes'

/**
 * Top-level await: the environment and the RH session are ready before the test renders anything.
 */
const { servidor } = await entrarNoAmbienteDeTeste('RH')
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * Counts backwards: ha(14) is the day 14 days ago.
 */
const ha = (dias: number) => somarDias(hoje(), -dias)

test('de quem deixou um posto há pouco pergunta-se desde quando está no novo, e não de quem o deixou há muito, ou noutro contrato', async () => {
  // Ana left 14 days ago and Bia 40, which separates recent from long ago. Caio also left 14 days
  // ago but was hired 12 days ago, so his ending belongs to an earlier contract.
  const encerradaEm = { ana: ha(14), bia: ha(40), caio: ha(14) }
  const admissao = { ana: ha(300), bia: ha(300), caio: ha(12) }
  for (const id of ['ana', 'bia', 'caio'] as const) {
    await servidor.banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id, status: 'Ativo', admissao: admissao[id] })
    const alteracaoDaEscala = { porUid: '', porNome: '', em: '', encerradaEm: encerradaEm[id] }
    // The id is taken out of the body because it is already the last part of the document's path.
    const { id: _, ...saiu } = lotacaoDeTeste(id, { status: 'Inativo', alteracaoDaEscala })
    await servidor.banco.gravar(`${RAIZ}/escalas/${id}`, saiu)
  }
  for (const { id, ...posto } of POSTOS_DE_TESTE) await servidor.banco.gravar(`${RAIZ}/postos/${id}`, posto)
  // Lets the triggers set off by these writes finish before the window reads the data.
  await servidor.gatilhos.esperar()

  render(
    <MemoryRouter>
      <AuthProvider>
        <ProvedorDeAvisos>
          <JanelaDeNovaLotacao postoId="garagem" aoFechar={() => {}} />
        </ProvedorDeAvisos>
      </AuthProvider>
    </MemoryRouter>,
  )
  const campo = await screen.findByRole('combobox', { name: 'Pessoa' })
  // Ana comes last on purpose: her question is still on screen afterwards and is the field filled
  // in below.
  const perguntas = ['caio', 'bia', 'ana'].map(nome => {
    fireEvent.change(campo, { target: { value: nome } })
    fireEvent.keyDown(campo, { key: 'Enter' })
    return screen.queryByLabelText('Trabalha neste posto desde')
  })
  expect(perguntas.map(pergunta => !!pergunta)).toEqual([false, false, true])
  // Twelve days ago falls after her exit 14 days ago, leaving a gap between the two posts.
  fireEvent.change(perguntas[2]!, { target: { value: diaBr(ha(12)) } })
  const criar = screen.getByRole<HTMLButtonElement>('button', { name: 'Criar a escala' })
  // The button stays disabled while the check is still reading.
  await waitFor(() => expect(criar.disabled).toBe(false))
  fireEvent.click(criar)
  await screen.findByText('Escala de ana criada.')
  const guardadas = await servidor.banco.buscar<Lotacao>(`${RAIZ}/escalas`, {})
  // Proves that the chosen day was stored, and that a single lotação exists at this post.
  expect(guardadas.filter(({ postoId }) => postoId === 'garagem')).toMatchObject([{ noPostoDesde: ha(12) }])
})
