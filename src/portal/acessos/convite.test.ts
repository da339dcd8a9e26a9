/*
 * Checks how a stored record and a clock reading turn into an access state, what the invitation
 * says when details are missing, and who stays listed after losing eligibility.
 */
import { expect, test } from 'vitest'
import { mensagemDoConvite, situacaoDoAcesso } from './convite'
import { apareceNosAcessos } from './podeTerPortal'

/**
 * A fixed clock lets the cases sit one millisecond apart: expiry at `AGORA + 1` is still valid,
 * expiry at `AGORA` is already over.
 */
const AGORA = 1_000_000

test.each([
  [null, 'sem'],
  [{ situacao: 'revogado', ativo: true }, 'revogado'],
  [{ situacao: 'ativo', ativo: true }, 'ativo'],
  [{ situacao: 'ativo', ativo: false }, 'sem'],
  [{ situacao: 'convidado', conviteExpiraEmMs: AGORA + 1 }, 'convidado'],
  [{ situacao: 'convidado', conviteExpiraEmMs: AGORA }, 'vencido'],
  [{ situacao: 'convidado' }, 'vencido'],
  [{ ativo: true }, 'sem'],
] as const)('%j: %s', (acesso, situacao) => expect(situacaoDoAcesso(acesso, AGORA)).toBe(situacao))

// The leading space in the name checks that the greeting still finds 'Ana'; the blank name must
// leave no comma behind.
test('a mensagem do convite, com o nome e a empresa quando se sabem', () => {
  const [primeiro, segundo] = mensagemDoConvite({ nome: ' Ana Lima', empresa: 'Atalaia' }, 'LINK', 'PORTAL').split(
    '\n\n',
  )
  expect(primeiro).toBe(
    'Olá, Ana! Este é o seu acesso ao Portal do Colaborador (Atalaia), onde ficam os seus contracheques: LINK',
  )
  expect(segundo).toContain('Depois, entre sempre por PORTAL com o CPF e a senha.')
  expect(mensagemDoConvite({ nome: ' ' }, 'LINK', 'PORTAL')).toMatch(
    /^Olá! Este é o seu acesso ao Portal do Colaborador, onde/,
  )
})

test('quem passou a PJ, ou ficou sem CPF, só sai da lista com o acesso desligado', () => {
  // One record has a valid CPF but a contractor's bond, the other has no CPF. Both are ineligible,
  // so the state alone decides.
  for (const ficha of [{ vinculo: 'PJ / Terceirizado', cpf: '52998224725' }, { cpf: '' }])
    expect(
      (['ativo', 'convidado', 'vencido', 'revogado', 'sem'] as const).filter(acesso =>
        apareceNosAcessos(ficha, acesso),
      ),
    ).toEqual(['ativo', 'convidado'])
  expect(apareceNosAcessos({ cpf: '52998224725' }, 'sem')).toBe(true)
})
