// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { configParaEnvio } from '../ajustes/config'
import { BIBLIOTECA } from '../modelos/biblioteca'
import { modeloDaBiblioteca } from '../modelos/modelo'
import type { PessoaDoEnvio } from '../tipos'
import { PassoDasPessoas } from './PassoDasPessoas'
import { rascunhoNovo } from './rascunho'

// With neither profile nor user, signatarioEu gets an empty name and no e-mail, which leads
// incluirme into its error branch.
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ profile: null, user: null }) }))
vi.mock('../ajustes/useConfigAssinaturas', () => ({ useSetoresDeAssinatura: () => ({ setores: [] }) }))

// Covers the role being held between two clicks: the first fails to include the sender, the second
// must give that same role to the outsider.
test('quem envia sem e-mail próprio põe outra pessoa no papel que seria seu', () => {
  const config = configParaEnvio()
  const acordo = BIBLIOTECA.find(({ id }) => id === 'banco-de-horas')!
  // The component passes an updater, not a list, and this spy never applies it, so the rendered
  // draft stays empty throughout.
  const mudarPessoas = vi.fn<(mudanca: (atuais: readonly PessoaDoEnvio[]) => readonly PessoaDoEnvio[]) => void>()
  render(
    <PassoDasPessoas
      rascunho={rascunhoNovo(config)}
      mudar={() => {}}
      mudarPessoas={mudarPessoas}
      modelo={{ id: 'm', ...modeloDaBiblioteca(acordo, config, '') }}
      faltaAEmpresa={false}
      dispensarEmpresa={() => {}}
      config={config}
      capacidades={null}
    />,
  )
  fireEvent.click(screen.getByRole('button', { name: 'Escolher quem é Empresa' }))
  expect(screen.getByText(/Inclua você como "Pessoa de fora"/)).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: '+ Pessoa de fora' }))
  // The last updater is run by hand on an empty list; papelDoModelo 'p2' in its result shows that
  // the waiting role reached the new person.
  expect(mudarPessoas.mock.lastCall?.[0]([])).toMatchObject([{ origem: 'fora', papelDoModelo: 'p2' }])
})
