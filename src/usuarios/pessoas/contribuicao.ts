import { ehAcaoEspecial, estaNasEspeciais, temAcaoGeral } from '@/sessao/permissoes/acoes'
import { combinarGrupos, modulosPadraoDoPapel } from '@/sessao/permissoes/grupos'
import { rotuloDoPapel } from '@/sessao/permissoes/papeis'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { Grupo, PerfilDeUsuario, Permissoes } from '@/sessao/tipos'

/** O que já vem do grupo para quem está no modelo em que ele soma; nada disto se tira na pessoa. */
export interface ContribuicaoDoGrupo {
  /** "" sem grupo. */
  origem: string
  papeisExtras: readonly string[]
  modulos: ReadonlySet<string>
  origemDosModulos: string
  todasAsAcoes: boolean
  daAcao: (chave: string) => boolean
  empresas: 'todas' | readonly string[]
}

const SEM_CONTRIBUICAO: ContribuicaoDoGrupo = {
  origem: '',
  papeisExtras: [],
  modulos: new Set(),
  origemDosModulos: '',
  todasAsAcoes: false,
  daAcao: () => false,
  empresas: [],
}

type GrupoQueSoma = Pick<Grupo, 'nome' | 'permissoes'>

export function contribuicaoDoGrupo(
  grupo: GrupoQueSoma | null | undefined,
  role: string | null | undefined,
  extras: readonly string[] = [],
): ContribuicaoDoGrupo {
  if (!grupo) return SEM_CONTRIBUICAO
  const { modulos = [], acoes = {}, papeisExtras = [], empresasPermitidas = [] } = grupo.permissoes ?? {}
  const origem = `do grupo ${grupo.nome}`
  const todasAsAcoes = !temAcaoGeral(acoes)
  return {
    origem,
    papeisExtras,
    modulos: new Set(modulos.length ? modulos : modulosPadraoDoPapel(role, [...new Set([...papeisExtras, ...extras])])),
    origemDosModulos: modulos.length ? origem : `do papel ${rotuloDoPapel(role ?? '')} (o grupo usa o padrão)`,
    todasAsAcoes,
    daAcao: chave => (acoes[chave] === true ? true : !estaNasEspeciais(chave) && todasAsAcoes),
    empresas: empresasPermitidas.length ? empresasPermitidas : 'todas',
  }
}

type ParteDaPessoa = Required<Pick<Permissoes, 'modulos' | 'acoes' | 'papeisExtras' | 'empresasPermitidas'>>

/** Do que está marcado na pessoa, só o que ela tem a mais que o grupo. */
export function permissoesAlemDoGrupo(proprias: ParteDaPessoa, grupo: ContribuicaoDoGrupo): ParteDaPessoa {
  const { empresas } = grupo
  return {
    modulos: proprias.modulos.filter(key => !grupo.modulos.has(key)),
    acoes: Object.fromEntries(
      Object.entries(proprias.acoes).filter(
        ([chave, valor]) => ehAcaoEspecial(chave) || (valor === true && !grupo.daAcao(chave)),
      ),
    ),
    papeisExtras: proprias.papeisExtras.filter(papel => !grupo.papeisExtras.includes(papel)),
    empresasPermitidas: empresas === 'todas' ? [] : proprias.empresasPermitidas.filter(id => !empresas.includes(id)),
  }
}

/** Os grupos da pessoa como um só, do jeito que contam para ela; os que não existem mais ficam de fora. */
export function grupoDaPessoa(
  perfil: Pick<PerfilDeUsuario, 'grupoId' | 'gruposIds'>,
  porId: ReadonlyMap<string, Grupo>,
): GrupoQueSoma | null {
  const [principal, ...outros] = idsDosGrupos(perfil).flatMap(id => porId.get(id) ?? [])
  if (!principal) return null
  const permissoes = combinarGrupos(
    principal.permissoes ?? {},
    outros.map(g => g.permissoes ?? {}),
  )
  return { nome: [principal, ...outros].map(g => g.nome).join(' + '), permissoes }
}
