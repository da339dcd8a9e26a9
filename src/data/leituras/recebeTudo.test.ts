/*
 * Signs in people with different roles and permissions and checks what seNaoVeio says of a record
 * that is not among those read. The signed-in person is state shared through ligarAtor, so each
 * expectation depends on the last sign-in above it and the lines cannot be reordered.
 */
import { expect, test } from 'vitest'
import { ligarAtor } from '@/sessao/atual'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import type { PapelBase, Permissoes } from '@/sessao/tipos'
import type { Andamento } from './colecoes'
import { seNaoVeio } from './recebeTudo'

const entrar = (role: PapelBase, permissoes: Permissoes = {}) =>
  ligarAtor(
    montarAtor({
      conta: lerConta({ uid: 'u', email: null, anonima: false, marcas: {}, daEquipe: false }),
      orgId: 'alfa',
      perfil: { uid: 'u', nome: 'Ana', ativo: true, role, permissoes },
      grupos: [],
    }),
  )

test('só quem recebe tudo, e já o recebeu, diz que o que não veio foi removido', () => {
  const LIDO: Andamento = { carregando: false, erro: null }
  const posto = (leitura = LIDO) => seNaoVeio('postos', 'Posto removido', leitura)
  // With nobody signed in, recebeTudo answers true, so the text comes back untouched.
  ligarAtor(null)
  expect(posto()).toBe('Posto removido')
  entrar('RH')
  expect(posto()).toBe('Posto removido')
  expect(posto({ ...LIDO, carregando: true })).toBe('…')
  expect(posto({ ...LIDO, erro: new Error('caiu') })).toBe('…')
  // The client limit makes recebeTudo false for postos, and the pattern then swaps only the word
  // "removido", keeping "Posto" in front.
  entrar('RH', { clientesPermitidos: ['outro'] })
  expect(posto()).toBe('Posto fora do seu acesso')
  expect(seNaoVeio('clientes', '(empresa removida)')).toBe('(empresa fora do seu acesso)')
  expect(seNaoVeio('fornecedores', 'Fornecedor removido')).toBe('Fornecedor fora do seu acesso')
  expect(seNaoVeio('usuarios', 'usuário removido')).toBe('usuário removido')
})
