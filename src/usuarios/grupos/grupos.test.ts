/*
 * Checks the group rules in two ways: tables of cases for the functions that only compute, then
 * whole flows against a test server. The tables cover joining and leaving groups, search weight,
 * the wording of defaults, and how levels and limits follow a choice. The server tests share one
 * database, so what one writes is there for the next. The main flow depends on its order: create,
 * fill, apply a level, rename, delete.
 */
import type { ServidorDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { updateItem } from '@/data/gravacao/itens'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { atorDoPerfil, perdeLimites, recusaPorAlcance } from '@/sessao/permissoes/alcance'
import type { Grupo, PapelBase } from '@/sessao/tipos'
import { mudarPerfis } from '../pessoas/mudarPerfis'
import { normalizarBusca, pesoDaBusca } from './busca'
import { explicarPadrao } from './capacidades'
import { excluirGrupo, gravarGrupo } from './gravarGrupo'
import {
  entrarNoGrupo,
  escolherGrupo,
  type Membro,
  membrosPorGrupo,
  sairDoGrupo,
  tornarPrincipal,
  trocarOPrincipal,
} from './membros'
import { abrirRascunho } from './rascunho'

/**
 * The group ids keep the order given, and that order matters: the first is the principal one.
 */
const pessoa = (role: PapelBase, ...gruposIds: string[]): Membro => ({
  id: 'p',
  uid: 'p',
  nome: 'Ana',
  role,
  gruposIds,
})

test.each([
  ['quem não tinha grupo recebe o nível', entrarNoGrupo(pessoa('RH'), 'a', 'Operacional'), ['a'], 'Operacional'],
  ['quem já tem grupo só soma', entrarNoGrupo(pessoa('RH', 'b'), 'a', 'Operacional'), ['b', 'a'], undefined],
  ['um Admin não é rebaixado', entrarNoGrupo(pessoa('Admin'), 'a', 'RH'), ['a'], undefined],
  ['quem é de um cliente não passa à equipe', entrarNoGrupo(pessoa('Cliente'), 'a', 'Operacional'), ['a'], undefined],
  ['o último grupo sai e o papel fica', sairDoGrupo(pessoa('RH', 'a'), 'a'), [], undefined],
  ['o principal novo traz o nível dele', tornarPrincipal(pessoa('RH', 'b', 'a'), 'a', 'Admin'), ['a', 'b'], 'Admin'],
  ['trocar o principal tira do antigo', trocarOPrincipal(pessoa('RH', 'a', 'b'), 'c'), ['c', 'b'], undefined],
  ['sem principal, o extra toma o lugar', trocarOPrincipal(pessoa('RH', 'a', 'b'), ''), ['b'], undefined],
])('%s', (_, mudanca, gruposIds, role) => {
  // grupoId has to mirror the first id, or be null when none is left. The role is added to the
  // expected object only where the case names one, since a change that brings no level must not
  // carry a role.
  expect(mudanca).toEqual({ gruposIds, grupoId: gruposIds[0] ?? null, ...(role && { role }) })
})

// Both sides are normalised first, so ' Súl ' becomes 'sul'. The e-mail splits at the dot, the at
// sign and the hyphen, which makes 'sul' a word start worth 1, while in 'consulado' it sits inside
// the word and weighs 2.
test.each([
  ['Sul América', 0],
  ['Região SÚL', 1],
  ['ana.sul@x.example', 1],
  ['Consulado', 2],
  ['Norte', null],
])('a busca "sul" em %s pesa %s', (texto, peso) =>
  expect(pesoDaBusca(normalizarBusca(texto), normalizarBusca(' Súl '))).toBe(peso),
)

// One case for each source of the answer: the group's own value, the role, and a group that has no
// role.
test.each([
  [{ papel: 'RH', valorDoGrupo: false, nomeDoGrupo: 'Frota' }, 'pelo grupo Frota: não pode'],
  [{ papel: 'Operacional' }, 'o papel Operacional pode'],
  [{ papel: '', ehGrupo: true }, 'Admin e Operacional podem; os outros não'],
])('o padrão de uma ação se explica: %j', (quem, frase) => expect(explicarPadrao('frotaReceber', quem)).toBe(frase))

test.each([
  ['recebe o nível dele', ['chefia'], 'Admin'],
  ['por engano, e depois outro sem nível, fica como estava', ['chefia', 'portaria'], 'Operacional'],
  ['por engano, e depois nenhum, fica como estava', ['chefia', ''], 'Operacional'],
  ['por engano, e depois outro com nível, recebe só o do último', ['chefia', 'dp'], 'RH'],
  ['por engano, e volta ao que tinha, fica como estava', ['chefia', 'campo'], 'Operacional'],
])('a quem se escolhe um grupo %s', (_, escolhas, role) => {
  // 'portaria' is left out on purpose: its lookup gives undefined, which stands for a group
  // without a level.
  const niveis: Record<string, PapelBase> = { chefia: 'Admin', dp: 'RH', campo: 'Colaborador' }
  const salva = { grupoId: 'campo', role: 'Operacional' as PapelBase }
  // Each step receives the saved state as well as the previous result, so a level picked by
  // mistake can be undone. 'chefia' then 'dp' goes from Admin to RH; 'chefia' then 'campo' returns
  // to the saved Operacional, not to the Colaborador of that group.
  const fim = escolhas.reduce((atual, id) => escolherGrupo(salva, atual, id, de => niveis[de]), salva)
  expect(fim).toEqual({ grupoId: escolhas.at(-1), role })
})

test('quem só cuida de uma empresa ouve que não pode tirar um colega do grupo que o limita a ela', () => {
  const grupos: Grupo[] = [{ id: 'sul', nome: 'Sul', permissoes: { empresasPermitidas: ['sul'] } }]
  // An Admin, but limited to one company: the role alone does not widen the scope.
  const eu = atorDoPerfil(
    'alfa',
    { ...pessoa('Admin'), ativo: true, permissoes: { empresasPermitidas: ['sul'] } },
    grupos,
  )
  const colega: Membro = { ...pessoa('RH', 'sul'), ativo: true, permissoesModelo: 'soma' }
  // Without the group nothing limits the colleague any more, so the resulting profile reaches
  // beyond what the actor may see.
  const fora = { ...colega, ...sairDoGrupo(colega, 'sul') }
  // The same colleague is accepted while in the group and refused once out of it, which shows that
  // the refusal comes from the leaving.
  expect([colega, fora].map(perfil => !!recusaPorAlcance(eu, [perfil], grupos))).toEqual([false, true])
})

test.each([
  ['um grupo que vê todas', 'todas', true],
  ['um grupo de outra empresa', 'norte', false],
])('quem só via uma empresa e entra em %s deixa de ter limite? %#', (_, entra, perde) => {
  // 'Todas' has no permissions at all, so joining it lifts the limit. 'Norte' swaps one company
  // for another, and that does not count as losing limits.
  const grupos: Grupo[] = [
    { id: 'todas', nome: 'Todas' },
    { id: 'norte', nome: 'Norte', permissoes: { empresasPermitidas: ['norte'] } },
  ]
  const antes: Membro = { ...pessoa('RH'), permissoesModelo: 'soma', permissoes: { empresasPermitidas: ['sul'] } }
  // The level is null so that the role stays the same and only the limits can make the difference.
  expect(perdeLimites(antes, { ...antes, ...entrarNoGrupo(antes, entra, null) }, grupos)).toBe(perde)
})

/**
 * Awaited at the top level so the environment is ready before the helpers and tests below touch
 * the server.
 */
const { servidor } = await entrarNoAmbienteDeTeste()

const perfis = () => servidor.banco.buscar<Membro>('orgs/alfa/usuarios')
const perfilDe = (papel: keyof ServidorDeTeste['uids']) =>
  servidor.banco.ler<Membro>(`orgs/alfa/usuarios/${servidor.uids[papel]}`)

test('o nível chega aos membros principais, poupa os Admins, e excluir o grupo não deixa ninguém preso a ele', async () => {
  const rascunho = { ...abrirRascunho(null), nome: ' Portaria ' }
  // With no existing group this only creates the record; no level is handed out, because nobody
  // can be in it yet.
  await gravarGrupo(null, rascunho, rascunho, [])
  const [grupo] = await servidor.banco.buscar<Grupo>('orgs/alfa/grupos')
  // The spaces around the name are gone, and the empty level is stored as null.
  expect(grupo).toMatchObject({ nome: 'Portaria', role: null })
  const { id } = grupo!
  await servidor.banco.gravar('orgs/alfa/grupos/outro', { nome: 'Outro' })
  // Admin and Colaborador get the group as their principal one, while RH gets it as an extra
  // behind 'outro'; the counts below rest on this difference.
  await updateItem('usuarios', servidor.uids.Admin, { gruposIds: [id], grupoId: id })
  await updateItem('usuarios', servidor.uids.Colaborador, { gruposIds: [id], grupoId: id })
  await updateItem('usuarios', servidor.uids.RH, { gruposIds: ['outro', id], grupoId: 'outro' })

  const membros = membrosPorGrupo(await perfis()).get(id)!
  expect(membros).toHaveLength(3)
  const gravado = await gravarGrupo(grupo!, { ...rascunho, role: 'Operacional' }, rascunho, membros)
  // Of three members, the Colaborador takes the level and the Admin is spared. RH appears in
  // neither count, since only principal members are considered.
  expect(gravado).toEqual({ aplicados: 1, poupados: 1 })
  expect((await perfilDe('Colaborador'))?.role).toBe('Operacional')
  expect((await perfilDe('RH'))?.role).toBe('RH')

  // Com a janela aberta desde antes, outro administrador só muda o nome: o nível que se tirou não volta.
  const aberto = abrirRascunho({ ...grupo!, role: 'Operacional' })
  await updateItem('grupos', id, { role: 'Colaborador' })
  await updateItem('usuarios', servidor.uids.Colaborador, { role: 'Colaborador' })
  const agora = (await servidor.banco.ler<Grupo>(`orgs/alfa/grupos/${id}`))!
  // The draft and its saved base both still say Operacional, so only the name differs. The level
  // therefore has to come from the group as it is now, which leaves the Colaborador as the other
  // administrator set it.
  await gravarGrupo(agora, { ...aberto, nome: 'Portarias' }, aberto, membrosPorGrupo(await perfis()).get(id)!)
  expect((await perfilDe('Colaborador'))?.role).toBe('Colaborador')

  // Uses the member list read before the rename; leaving a group changes the group ids and not the
  // role, so the older roles in it are not written back.
  await excluirGrupo(id, membros)
  expect(await perfilDe('Colaborador')).toMatchObject({ gruposIds: [], grupoId: null })
  // RH loses just this group and keeps 'outro' as the principal one.
  expect(await perfilDe('RH')).toMatchObject({ gruposIds: ['outro'], grupoId: 'outro' })
  expect(await servidor.banco.buscar('orgs/alfa/grupos')).toMatchObject([{ id: 'outro' }])
})

test('quem não pode mudar um dos escolhidos ouve por quê, e não que tente de novo', async () => {
  const eu = { ...(await perfilDe('Admin'))!, id: servidor.uids.Admin }
  // A string given to toThrow matches part of the message, so this pins the count and the start of
  // the reason, not the full wording.
  await expect(mudarPerfis([eu], () => ({ role: 'RH' }))).rejects.toThrow(
    'Mudei 0 de 1 pessoas; o resto não. O seu próprio papel',
  )
})
