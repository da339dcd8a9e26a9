/*
 * Exercises the rules for editing one person's access, from opening a profile as a draft to the
 * record that gets written, together with the group contribution, the access summary and the
 * invitation data. The cases share three small builders: grupo and perfil fill in defaults, and
 * gravar runs a draft through the write path. Everything runs on plain objects, with no database
 * or rendering, so each expectation depends only on the input beside it.
 */
import { expect, test } from 'vitest'
import type { Grupo, PapelBase, Permissoes } from '@/sessao/tipos'
import type { Membro } from '../grupos/membros'
import { acaoLigada, alternarAcao } from './acoesGerais'
import { contribuicaoDoGrupo, grupoDaPessoa, permissoesAlemDoGrupo } from './contribuicao'
import { destinatarioDe } from './destinatario'
import { mudancaAoSomar, nadaMuda } from './modeloNovo'
import { abrirPessoa, mudarPessoa, pessoaParaGravar, seTrancaria } from './rascunho'
import { resumoDoAcesso } from './resumo'

/**
 * The id is the name itself, so two groups in the same case need different names, and a person's
 * gruposIds can refer to a group by its name.
 */
const grupo = (permissoes: Permissoes, nome = 'Portaria'): Grupo => ({ id: nome, nome, permissoes })
const perfil = (dados: Partial<Membro>): Membro => ({ id: 'u', uid: 'u', nome: 'Ana', role: 'RH', ...dados })
/**
 * Overlays the change directly on the opened draft, without going through mudarPessoa, so the
 * rules about postos do not act here. With contribuicao null, nothing is subtracted for a group
 * and the lists are written as the draft has them.
 */
const gravar = (dados: Partial<Membro>, mudanca = {}) => {
  const pessoa = perfil(dados)
  return pessoaParaGravar(pessoa, { ...abrirPessoa(pessoa), ...mudanca }, { modeloSoma: false, contribuicao: null })
}

test('grava o mapa inteiro: o que foi desligado some dele, e um Admin não guarda a marca dos grupos de conversa', () => {
  const permissoes = { campoNoComputador: true, criaGruposWhatsapp: true, crachasWhatsapp: ['Folha'] }
  // Three rules meet in one write: the blank name falls back to the saved 'Ana', the Admin role
  // forces criaGruposWhatsapp to false although it was true, and campoNoComputador leaves no key
  // at all once it is off.
  const gravada = gravar({ permissoes, role: 'Admin' }, { campoNoComputador: false, nome: '  ' })
  expect(gravada).toMatchObject({ nome: 'Ana', permissoes: { criaGruposWhatsapp: false, crachasWhatsapp: ['Folha'] } })
  expect(gravada).not.toHaveProperty('permissoes.campoNoComputador')
  // The model mark is written only when modeloSoma is true, and gravar passes false.
  expect(gravada).not.toHaveProperty('permissoesModelo')
})

test('quem recebe do grupo os alarmes dos eventos não os perde por se mudar outra coisa no acesso dele', () => {
  // The draft must keep undefined as undefined. Turning it into false would store a choice of the
  // person's own, and the group's value would stop applying.
  expect(gravar({}, { modulos: ['postos'] })).toMatchObject({ permissoes: { recebeAlertasEventos: undefined } })
  // An explicit false is such a choice, so it has to survive an unrelated change.
  const desligado = { permissoes: { recebeAlertasEventos: false } }
  expect(gravar(desligado, { modulos: ['postos'] })).toMatchObject(desligado)
})

test('um Admin com telas escolhidas e sem esta se trancaria do lado de fora', () => {
  const admin = abrirPessoa(perfil({ role: 'Admin' }))
  // An empty modulos list means no screens were picked, so it locks nobody out. The lock needs all
  // three conditions: the Admin role, a non-empty list, and 'usuarios' missing from it.
  expect(seTrancaria(admin)).toBe(false)
  expect(seTrancaria({ ...admin, modulos: ['postos'] })).toBe(true)
  expect(seTrancaria({ ...admin, role: 'RH', modulos: ['postos'] })).toBe(false)
})

test('da pessoa fica só o que ela tem a mais que o grupo', () => {
  const doGrupo = contribuicaoDoGrupo(
    grupo({ modulos: ['postos'], acoes: { editar: true }, empresasPermitidas: ['a'], papeisExtras: ['Financeiro'] }),
    'RH',
  )
  // The four fields overlap with the group on purpose: each holds something the group already
  // gives and something it does not, so a missing subtraction shows up in the result.
  const proprias = {
    modulos: ['postos', 'escalas'],
    acoes: { editar: true, inserir: true, excluir: false, frotaReceber: false },
    papeisExtras: ['Financeiro', 'Operacional'],
    empresasPermitidas: ['a', 'b'],
  }
  // The two switched-off actions part ways here: excluir: false is dropped, while frotaReceber:
  // false stays in the person's own map.
  expect(permissoesAlemDoGrupo(proprias, doGrupo)).toEqual({
    modulos: ['escalas'],
    acoes: { inserir: true, frotaReceber: false },
    papeisExtras: ['Operacional'],
    empresasPermitidas: ['b'],
  })
  // A group with no permissions of its own falls back to the screens of the role, and the origin
  // text says so. It also sets no company limit, so the person's 'a' and 'b' add nothing and the
  // list comes out empty.
  const semLimites = contribuicaoDoGrupo(grupo({}), 'RH')
  expect(semLimites.origemDosModulos).toBe('do papel RH (o grupo usa o padrão)')
  expect(permissoesAlemDoGrupo(proprias, semLimites)).toMatchObject({
    acoes: { frotaReceber: false },
    empresasPermitidas: [],
  })
})

// A null group and an empty one are different cases: null stays null through the && below, while
// {} is truthy and becomes a real group that chooses nothing. In the third row that is enough to
// take inserir away from a Colaborador.
test.each<[string, PapelBase, Permissoes, Permissoes | null, boolean]>([
  ['sem grupo', 'RH', { modulos: ['postos'] }, null, true],
  ['com telas a mais no grupo', 'RH', { modulos: ['postos'] }, { modulos: ['funcionarios'] }, false],
  ['com uma ação que o grupo poria de lado', 'Colaborador', { acoes: { inserir: true } }, {}, false],
])('passar para o modelo novo %s (%s): nada muda? %#', (_, role, proprias, doGrupo, nada) =>
  expect(nadaMuda(mudancaAoSomar(proprias, doGrupo && grupo(doGrupo), role))).toBe(nada),
)

test('a primeira ação que se tira não leva as outras junto', () => {
  const padrao = { papel: 'RH' }
  // The starting map holds only frotaReceber, so the other actions are on by the default of the
  // role. Switching one off has to keep those defaults on instead of leaving a map where only the
  // written keys count.
  const semExcluir = alternarAcao({ frotaReceber: true }, 'excluir', padrao)
  expect(['inserir', 'editar', 'excluir', 'pontoEditar'].map(a => acaoLigada(semExcluir, a, padrao))).toEqual([
    true,
    true,
    false,
    true,
  ])
  expect(semExcluir.frotaReceber).toBe(true)
})

test('o resumo diz de onde vem cada direito', () => {
  // Casa has no permissions, which makes it the group without limits used in the last expectation.
  const doisGrupos = new Map(
    [grupo({ modulos: ['postos'], acoes: { editar: true }, empresasPermitidas: ['a'] }), grupo({}, 'Casa')].map(g => [
      g.id,
      g,
    ]),
  )
  // 'sumiu' is not in the map of groups. The person must still get what Portaria gives, with
  // Portaria alone named as the origin.
  const resumo = resumoDoAcesso({
    role: 'RH',
    proprias: { modulos: ['escalas'], acoes: { inserir: true }, empresasPermitidas: ['b'] },
    grupo: grupoDaPessoa({ gruposIds: ['Portaria', 'sumiu'] }, doisGrupos),
    modeloSoma: true,
    nomeDaEmpresa: id => `Empresa ${id}`,
  })
  expect(resumo.telasSoDaPessoa).toContain('Escalas & Turnos')
  // One action for each origin in the additive model: editar is granted by the group, inserir only
  // by the person's own map, and the third by neither, so it falls to the role.
  expect(resumo.acoes).toContainEqual({ nome: 'Editar', origem: 'do grupo Portaria' })
  expect(resumo.acoes).toContainEqual({ nome: 'Inserir dados', origem: 'só desta pessoa' })
  expect(resumo.acoes).toContainEqual({ nome: 'Aprovar falta', origem: 'do papel RH' })
  expect(resumo.empresas).toEqual([
    { nome: 'Empresa a', origem: 'do grupo Portaria' },
    { nome: 'Empresa b', origem: 'só desta pessoa' },
  ])
  // Portaria limits to company 'a' but Casa limits to none. Joined, the list is empty, which means
  // all companies; keeping 'a' would narrow what Casa already allows.
  expect(grupoDaPessoa({ gruposIds: ['Portaria', 'Casa'] }, doisGrupos)?.permissoes?.empresasPermitidas).toEqual([])
})

test('o convite nunca mostra o endereço interno como e-mail', () => {
  const convidado = perfil({ email: 'ana@alfa.acesso.interno', role: 'Colaborador' })
  // Only the part before the @ of the internal address is used, as the user name. The same
  // Colaborador counts as field staff without a group, and no longer does once a group gives
  // 'minha-escala'.
  expect(destinatarioDe(convidado, null)).toMatchObject({ usuario: 'ana', email: '', ehCampo: true })
  expect(destinatarioDe(convidado, grupo({ modulos: ['minha-escala'] })).ehCampo).toBe(false)
})

test('o convite leva o aplicativo de campo a quem o recebe do grupo, e diz de quem não pode entrar', () => {
  const permissoes = { modulos: ['tarefas'] }
  // The 'soma' mark matters: the person's own list has only 'tarefas', so 'campo' can reach them
  // only if the group's screens are added to it.
  const dela = perfil({ role: 'Colaborador', ativo: true, permissoesModelo: 'soma', permissoes })
  expect(destinatarioDe(dela, grupo({ modulos: ['campo'] }))).toMatchObject({ ehCampo: true, bloqueado: false })
  expect(destinatarioDe({ ...dela, ativo: false }, null)).toMatchObject({ bloqueado: true })
})

test.each<[string, Partial<Membro>, object, string[]]>([
  ['passa a outro cliente', { role: 'Cliente', clienteId: 'c1' }, { clienteId: 'c2' }, []],
  ['passa ao cliente que ficou com um deles', { role: 'Cliente', clienteId: 'c1' }, { clienteId: 'c3' }, ['p1']],
  ['passa ao escritório', { role: 'Cliente', clienteId: 'c1' }, { role: 'Operacional' }, []],
  ['só muda de nome', { role: 'Cliente', clienteId: 'c1' }, { nome: 'Bia' }, ['p1']],
  ['é do escritório e muda de papel', { role: 'RH' }, { role: 'Operacional' }, ['p1']],
])('quem %s fica com os postos do portal?', (_, dados, mudanca, ficam) => {
  // Both postos belong to c3, but the person starts with only p1 marked. Moving to c2 keeps none,
  // and moving to c3 keeps p1 without picking up p3, which was never marked.
  const postos = ['p1', 'p3'].map(id => ({ id, clienteId: 'c3' }))
  const aberta = abrirPessoa(perfil({ ...dados, permissoes: { postosPermitidos: ['p1'] } }))
  // The opened draft serves as both the saved and the current one, as on the first change after
  // opening the form.
  const mudada = mudarPessoa(aberta, aberta, mudanca, postos)
  expect(mudada).toMatchObject({ ...mudanca, postosPermitidos: ficam })
  // Um engano que se desfaz não lhe abre os outros postos.
  const { role, clienteId } = aberta
  // Now the current draft is the changed one and the saved one is still the original. Going back
  // to the saved role and client restores p1, even in the rows where the list had been emptied.
  expect(mudarPessoa(aberta, mudada, { role, clienteId }, postos)).toMatchObject({ postosPermitidos: ['p1'] })
})
