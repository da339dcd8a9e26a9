// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { configParaEnvio } from '../ajustes/config'
import { pessoaDeFora } from '../enviar/pessoaDoEnvio'
import { papelPadrao } from '../modelos/modelo'
import { PapeisDoLote } from './PapeisDoLote'
import type { Lote } from './useLote'

vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ ator: null }) }))

test('quem assina todos os documentos continua à vista, ainda que o filtro já não o escolha', () => {
  const papel = papelPadrao(configParaEnvio(), { id: 'p2', rotulo: 'Testemunha', origem: 'livre' })
  const lote = {
    fixos: [{ papel, pessoa: { ...pessoaDeFora(), nome: 'Rui Paz' }, erro: '' }],
    papeis: { p2: 'f:rui' },
    escolhidos: [],
    base: { escalas: [] },
    contatos: [],
    extras: [],
    setores: [],
    rascunho: { modo: 'ciencia' },
  }
  render(<PapeisDoLote lote={lote as unknown as Lote} />)
  expect(screen.getByLabelText(/^Testemunha/).textContent).toContain('Rui Paz · colaborador')
})
