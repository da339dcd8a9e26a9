// @vitest-environment happy-dom

import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { JanelaDoConvite } from './JanelaDoConvite'

// Unmounts the previous case's dialog, so `getByRole` in the second run finds a single link.
afterEach(cleanup)

test.each([
  ['daqui', '(21) 98888-7777', '5521988887777'],
  ['de outro país', '+51 987 654 321', '51987654321'],
])(
  'o link que abre os contracheques vai para o telefone %s que a ficha mostra, e não para o de antes',
  (_, tel, numero) => {
    // `celular` holds a different number on purpose: a link built from it would not contain the
    // expected digits.
    const pessoa = { id: 'ana', nome: 'Ana Lima', tel, celular: '21900000000' } as Funcionario
    render(
      <ProvedorDeAvisos>
        <JanelaDoConvite pessoa={pessoa} mensagem="Olá" aoFechar={() => {}} />
      </ProvedorDeAvisos>,
    )
    // The slash and question mark pin the whole number, so the first case fails if 55 is left off
    // its eleven digits.
    expect(screen.getByRole('link', { name: 'Enviar no WhatsApp' }).getAttribute('href')).toContain(`/${numero}?`)
  },
)
