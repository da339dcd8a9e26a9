// @vitest-environment happy-dom

import { fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { ProvedorDeAvisos } from '@/data/ui/avisos/toasts'
import { CadastroPrestadorPage } from './CadastroPrestadorPage'

// Vitest hoists this mock above the imports, so the page module already gets the fake when it
// builds its server function at load time. The fake ignores its arguments and answers each call
// with the same questions.
vi.mock('../links/pedirPeloLink', () => ({
  pedirPeloLink: () => async () => ({
    marca: { nome: 'Aurora', cor: '#123456' },
    textos: {},
    funcoes: ['Recepcionista'],
    obrigatorios: [],
    campos: [{ id: 'carro', rotulo: 'Tem carro?', tipo: 'simnao', obrigatorio: true }],
    pedeDadosDoRecibo: false,
  }),
}))

test('o que falta diz-se em cada campo, e leva-se a pessoa ao primeiro', async () => {
  render(
    <ProvedorDeAvisos>
      <MemoryRouter>
        <CadastroPrestadorPage />
      </MemoryRouter>
    </ProvedorDeAvisos>,
  )
  // The form exists only after the mocked answer arrives, hence the waiting `findBy`. Filling in
  // the name leaves the CPF as the first field in error.
  fireEvent.change(await screen.findByLabelText(/^Nome completo/), { target: { value: 'Ana Lima' } })
  fireEvent.click(screen.getByRole('button', { name: 'Seguir para o rosto' }))
  const cpf = screen.getByLabelText<HTMLInputElement>(/^CPF/)
  expect(document.activeElement).toBe(cpf)
  const marcados = () =>
    [...document.querySelectorAll('[data-erro-no-campo] [role="alert"]')].map(({ textContent }) => textContent)
  // The exact list also fixes the order of the messages.
  expect(marcados()).toEqual([
    'CPF incompleto.',
    'Telefone incompleto (use o DDD).',
    'Escolha ao menos uma função.',
    'Informe sua chave PIX — é nela que sua diária é paga.',
    'Falta preencher "Tem carro?".',
    'Confirme o aceite do uso dos dados para continuar.',
  ])
  // The CPF message must go as soon as the value is corrected, without a second click on the
  // button.
  fireEvent.change(cpf, { target: { value: '52998224725' } })
  expect(marcados()).not.toContain('CPF incompleto.')
})
