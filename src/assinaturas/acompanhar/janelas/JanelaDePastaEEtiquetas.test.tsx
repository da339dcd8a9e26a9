// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { EtiquetaDeAssinatura } from '../../tipos'
import { JanelaDePastaEEtiquetas } from './JanelaDePastaEEtiquetas'

/**
 * The id doubles as the name, so the buttons can be found by id.
 */
const etiqueta = (id: string): EtiquetaDeAssinatura => ({ id, nome: id, cor: 'azul' })

test('quem muda as etiquetas não desfaz a pasta nem as etiquetas que um colega pôs enquanto isso', () => {
  const aoConfirmar = vi.fn()
  const janela = (pastaAtual: string, etiquetasAtuais: string[]) => (
    <JanelaDePastaEEtiquetas
      ocupado={false}
      aoFechar={() => {}}
      pastaAtual={pastaAtual}
      etiquetasAtuais={etiquetasAtuais}
      etiquetas={['urgente', 'cliente', 'admissao'].map(etiqueta)}
      caminhos={['RH', 'Contratos']}
      aoConfirmar={aoConfirmar}
    />
  )
  // "apagada" belongs to the document but not to the known labels, so it does not start out
  // marked.
  const { rerender } = render(janela('RH', ['urgente', 'apagada']))
  fireEvent.click(screen.getByRole('button', { name: 'urgente' }))
  fireEvent.click(screen.getByRole('button', { name: 'cliente' }))
  // Simulates the colleague: the folder moves and "admissao" arrives while the window is open.
  rerender(janela('Contratos', ['urgente', 'apagada', 'admissao']))
  fireEvent.click(screen.getByRole('button', { name: 'Salvar' }))
  // The folder was untouched here, so the colleague's wins; "urgente" leaves, "cliente" enters,
  // "admissao" stays.
  expect(aoConfirmar).toHaveBeenCalledExactlyOnceWith('Contratos', ['cliente', 'admissao'])
})
