import { expect, test } from 'vitest'
import { mensagemDoConvite, situacaoDoAcesso } from './convite'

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
