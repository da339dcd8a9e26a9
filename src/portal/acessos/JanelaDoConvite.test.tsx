// @vitest-environment happy-dom

import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { JanelaDoConvite } from './JanelaDoConvite'

test('o link que abre os contracheques vai para o telefone que a ficha mostra, e não para o de antes', () => {
  const pessoa = { id: 'ana', nome: 'Ana Lima', tel: '(21) 98888-7777', celular: '21900000000' } as Funcionario
  render(
    <ProvedorDeAvisos>
      <JanelaDoConvite pessoa={pessoa} mensagem="Olá" aoFechar={() => {}} />
    </ProvedorDeAvisos>,
  )
  expect(screen.getByRole('link', { name: 'Enviar no WhatsApp' }).getAttribute('href')).toMatch(/\/5521988887777\?/)
})
