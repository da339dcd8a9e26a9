/*
 * Lists what a person can do and labels each right with where it comes from: the group, the role
 * or the person alone. The effective permissions decide what appears, and the group's contribution
 * and the person's own map then decide the label. The two permission models label differently:
 * when the group adds up, each action is traced separately, while in the older one a single source
 * stands for the whole list.
 */
import { catalogoDeAcoes, estaNasEspeciais, temAcaoGeral } from '@/sessao/permissoes/acoes'
import { abridorDeTelas, podeFazer } from '@/sessao/permissoes/decidir'
import { permissoesEfetivas } from '@/sessao/permissoes/grupos'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { telasDoMenu, telasDoSistema } from '@/sessao/permissoes/registro'
import type { Grupo, PapelBase, Permissoes } from '@/sessao/tipos'
import { contribuicaoDoGrupo } from './contribuicao'

export interface DireitoComOrigem {
  nome: string
  origem: string
}

export interface ResumoDoAcesso {
  telas: number
  /** No modelo em que o grupo soma: as que a pessoa tem a mais. */
  telasSoDaPessoa: string[]
  acoes: DireitoComOrigem[]
  papeisExtras: DireitoComOrigem[]
  empresas: DireitoComOrigem[]
}

interface QuemResumir {
  /**
   * The role and proprias may come from an unsaved draft, so the summary follows the form as it is
   * edited.
   */
  role: PapelBase
  proprias: Permissoes
  grupo: Pick<Grupo, 'nome' | 'permissoes'> | null
  modeloSoma: boolean
  nomeDaEmpresa: (id: string) => string
}

/**
 * Screens open to the whole team are no personal extra, so they stay out of telasSoDaPessoa. A key
 * with no menu entry gives false and can still be listed there.
 */
const ehDeTodos = (key: string): boolean => !!telasDoMenu.get(key)?.some(item => item.todaEquipe)

const SO_DESTA_PESSOA = 'só desta pessoa'

/** O que a pessoa pode, e de onde vem cada direito. */
export function resumoDoAcesso({ role, proprias, grupo, modeloSoma, nomeDaEmpresa }: QuemResumir): ResumoDoAcesso {
  const doGrupo = grupo?.permissoes
  // temGrupo is passed separately because a group may exist with no permissions, and doGrupo alone
  // would look the same as having no group.
  const efetivas = permissoesEfetivas(proprias, doGrupo, { modeloSoma, role, temGrupo: grupo !== null })
  const contribuicao = contribuicaoDoGrupo(grupo, role, proprias.papeisExtras)
  const papel = `do papel ${rotuloDoPapel(role)}`
  const nomeDoGrupo = contribuicao.origem

  const abre = abridorDeTelas(role, efetivas)
  // Screens reserved for the super admin stay out of the count, even if the role could open them.
  const abertas = Object.entries(telasDoSistema).filter(([key, tela]) => !tela.superAdminOnly && abre(key))

  const origemNaSoma = (chave: string) => {
    // This comes first because a group that frees all actions would otherwise have them credited
    // one by one. Special actions are not covered by that and go on to the next checks.
    if (grupo && contribuicao.todasAsAcoes && !estaNasEspeciais(chave)) return `${papel} (o grupo libera tudo)`
    // The group is asked before the person, so an action granted by both is shown as the group's.
    if (contribuicao.daAcao(chave)) return nomeDoGrupo
    // O que ninguém concedeu à pessoa vem do papel dela.
    return proprias.acoes?.[chave] === true ? SO_DESTA_PESSOA : papel
  }
  // Takes no chave: in this model one map of general actions stands in for the other, the person's
  // before the group's, so all the listed actions get the same origin.
  const origemNoAntigo = () => {
    if (temAcaoGeral(proprias.acoes)) return 'desta pessoa'
    return temAcaoGeral(doGrupo?.acoes) ? nomeDoGrupo : papel
  }
  // No modelo antigo a lista do grupo só vale quando a da pessoa está vazia.
  const origemNaLista = (campo: 'papeisExtras' | 'empresasPermitidas') => (item: string) =>
    doGrupo?.[campo]?.includes(item) && (modeloSoma || !proprias[campo]?.length) ? nomeDoGrupo : SO_DESTA_PESSOA

  const extras = efetivas?.papeisExtras ?? []
  // An empty list means no company limit, so it becomes a single "todas as empresas" row below
  // instead of an empty section.
  const empresas = efetivas?.empresasPermitidas ?? []
  return {
    telas: abertas.length,
    telasSoDaPessoa:
      modeloSoma && grupo
        ? abertas.filter(([key]) => !contribuicao.modulos.has(key) && !ehDeTodos(key)).map(([, { rotulo }]) => rotulo)
        : [],
    acoes: catalogoDeAcoes
      .filter(({ chave }) => podeFazer(role, chave, efetivas))
      .map(({ chave, rotulo }) => ({ nome: rotulo, origem: modeloSoma ? origemNaSoma(chave) : origemNoAntigo() })),
    papeisExtras: extras.map(item => ({ nome: rotuloDoPapel(item), origem: origemNaLista('papeisExtras')(item) })),
    empresas: empresas.length
      ? empresas.map(item => ({ nome: nomeDaEmpresa(item), origem: origemNaLista('empresasPermitidas')(item) }))
      : [{ nome: 'todas as empresas', origem: modeloSoma && grupo ? nomeDoGrupo : 'padrão' }],
  }
}
