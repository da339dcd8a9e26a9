// @vitest-environment happy-dom
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { VistaDeQuemAssina } from '../contratos'
import { PassoDigital } from './PassoDigital'

const vista = {
  sessao: 's',
  eu: { metodos: ['certificado'], provedoresDeNuvem: [{ id: 'p1', nome: 'Nuvem' }] },
} as unknown as VistaDeQuemAssina
const JA_ENTROU = { titular: 'ANA LIMA', como: 'certificado-nuvem' }

test.each([
  ['Certificado em nuvem', 'Assinar com Nuvem'],
  ['Cartão ou token', 'Baixar o documento'],
])('%s: quem não soube que a assinatura já entrou não fica preso a tentar de novo', async (lugar, botao) => {
  const recusa = { code: 'functions/failed-precondition', message: 'A sua assinatura digital já está no documento.' }
  // Plays a server that already holds the signature: abrir returns it and any other action is
  // refused. The refusal must therefore lead the component to ask again with abrir, or aoConcluir
  // is never called.
  const pedir = vi.fn(async ({ acao }: { acao: string }) => {
    if (acao !== 'abrir') throw recusa
    return { assinaturaDigital: JA_ENTROU }
  })
  vi.stubGlobal('fetch', async () => new Response(null, { status: 412 }))
  const aoConcluir = vi.fn()
  const { unmount } = render(
    <PassoDigital
      link={{ orgId: 'alfa', token: 't' }}
      vista={vista}
      cor="#111111"
      pedir={pedir as never}
      metodo="certificado"
      feita={null}
      aoEscolher={vi.fn()}
      aoSair={vi.fn()}
      aoConcluir={aoConcluir}
    />,
  )
  // The regular expression lets the button's accessible name hold more than the title; a plain
  // string, as in the last click, must match it whole.
  fireEvent.click(screen.getByRole('button', { name: new RegExp(lugar) }))
  fireEvent.click(screen.getByRole('checkbox'))
  fireEvent.click(screen.getByRole('button', { name: botao }))
  await waitFor(() => expect(aoConcluir).toHaveBeenCalledExactlyOnceWith(JA_ENTROU))
  // Clears the shared document, so the queries of the next row do not find two of the same button.
  unmount()
})
