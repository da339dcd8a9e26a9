/*
 * Checks how the limits on a person become query filters, and when those limits stop them from
 * creating a record. People are built through montarAtor, so the joining of profile and groups
 * takes part in each case.
 */
import { expect, test } from 'vitest'
import type { PapelBase, Permissoes } from '../tipos'
import { lerConta, montarAtor, podeCriarOutro } from './ator'
import type { Limite } from './colecoes'
import { limitesDaPessoa } from './limites'

const quem = (role: PapelBase, permissoes: Permissoes) =>
  montarAtor({
    conta: lerConta({ uid: 'u', email: null, anonima: false, marcas: {}, daEquipe: false }),
    orgId: 'alfa',
    perfil: { uid: 'u', nome: 'Ana', ativo: true, role, permissoes },
    grupos: [],
  })

test('os limites somam-se, o que não é de ninguém passa, e as casas não limitam o Admin', () => {
  const limites: Permissoes = { clientesPermitidos: ['c1'], postosPermitidos: ['p1'], casasPermitidas: ['k1'] }
  // A post without a client still passes, because null and '' join the accepted values. The filter
  // on the id itself gets neither, since it names the very posts allowed.
  expect(limitesDaPessoa('postos', quem('RH', limites))).toEqual([
    ['clienteId', 'in', ['c1', null, '']],
    ['$id', 'in', ['p1']],
  ])
  expect(limitesDaPessoa('eventos', quem('RH', limites))).toEqual([['localId', 'in', ['k1', null, '']]])
  expect(limitesDaPessoa('eventos', quem('Admin', limites))).toEqual([])
  expect(limitesDaPessoa('postos', quem('RH', {}))).toEqual([])
})

test('os postos marcados para quem é de um cliente valem também quando ele está num grupo, que não diz postos', () => {
  const perfil = { uid: 'u', nome: 'Síndico', ativo: true, role: 'Cliente', clienteId: 'c', gruposIds: ['g'] } as const
  const sindico = montarAtor({
    conta: lerConta({ uid: 'u', email: null, anonima: false, marcas: {}, daEquipe: false }),
    orgId: 'alfa',
    perfil: { ...perfil, gruposIds: ['g'], permissoesModelo: 'soma', permissoes: { postosPermitidos: ['p1'] } },
    grupos: [{ id: 'g', nome: 'Clientes', permissoes: { modulos: ['cliente-rondas'] } }],
  })
  // The group brings only screens; ['p1'] is read from the person's own profile, which has
  // precedence for the Cliente role.
  expect(limitesDaPessoa('postos', sindico)).toEqual([['$id', 'in', ['p1']]])
})

// The limit that counts is the one on the kind being created: a list of clients does not prevent a
// new post, but a list of posts does.
test.each<[Limite, PapelBase, Permissoes, boolean]>([
  ['clientes', 'RH', { clientesPermitidos: ['c1'] }, false],
  ['postos', 'RH', { clientesPermitidos: ['c1'] }, true],
  ['postos', 'RH', { postosPermitidos: ['p1'] }, false],
  ['casas', 'RH', { casasPermitidas: ['k1'] }, false],
  ['casas', 'Admin', { casasPermitidas: ['k1'] }, true],
])('quem não veria o que criasse não o cria: %s, %s, %o', (limite, role, permissoes, pode) => {
  expect(podeCriarOutro(quem(role, permissoes), limite)).toBe(pode)
})
