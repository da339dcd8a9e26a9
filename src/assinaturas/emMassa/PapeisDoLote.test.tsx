// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { configParaEnvio } from '../ajustes/config'
import { pessoaDeFora } from '../enviar/pessoaDoEnvio'
import { papelPadrao } from '../modelos/modelo'
import { PapeisDoLote } from './PapeisDoLote'
import type { Lote } from './useLote'

// Replaces the session, so the component renders without anyone signed in.
vi.mock('@/sessao/contexto', () => ({ useAuth: () => ({ ator: null }) }))

afterEach(cleanup)

// The list of chosen people is empty while the role still points to a person in it, which is the
// case where the selection would otherwise appear blank.
test('quem assina todos os documentos continua à vista, ainda que o filtro já não o escolha', () => {
  const papel = papelPadrao(configParaEnvio(), { id: 'p2', rotulo: 'Testemunha', origem: 'livre' })
  // Just the fields the component reads, cast to the full type. A new field read there must be
  // added here by hand, since the compiler won't complain.
  const lote = {
    fixos: [{ papel, pessoa: { ...pessoaDeFora(), nome: 'Rui Paz' }, erro: '' }],
    papeis: { p2: 'f:rui' },
    escolhidos: [],
    base: { escalas: [] },
    contatos: [],
    extras: [],
    setores: [],
    leituraDosSetores: {},
    rascunho: { modo: 'ciencia' },
  }
  render(<PapeisDoLote lote={lote as unknown as Lote} />)
  expect(screen.getByLabelText(/^Testemunha/).textContent).toContain('Rui Paz · colaborador')
})

// A failed reading and a sector without anyone responsible both leave the list of options empty;
// the message has to tell them apart.
test('a lista de usuários que não se leu não passa por um setor sem responsável', () => {
  const config = configParaEnvio()
  const papel = papelPadrao(config, { id: 'p2', rotulo: 'Diretoria', origem: 'empresa', setorId: 'rh' })
  const lote = {
    fixos: [{ papel, pessoa: null, erro: '' }],
    papeis: {},
    escolhidos: [],
    base: { escalas: [] },
    contatos: [],
    extras: [],
    setores: [{ id: 'rh', nome: 'RH', responsaveis: [] }],
    leituraDosSetores: { erro: new Error('sem rede') },
    rascunho: { modo: 'assinatura', tipoDocumento: 'contrato' },
  }
  const { container } = render(<PapeisDoLote lote={lote as unknown as Lote} />)
  // Twice because the error shows in two places: under the role to be filled, and in the company
  // signer picker, which opens by itself for a contract nobody signs for the company.
  expect(container.textContent?.match(/Não consegui ler os setores: sem rede/g)).toHaveLength(2)
  expect(container.textContent).not.toContain('responsável ainda')
})
