import type { Grupo, PapelBase } from '@/sessao/tipos'

/** O grupo como está no formulário. */
export interface RascunhoDeGrupo {
  nome: string
  descricao: string
  role: PapelBase | ''
  modulos: string[]
  acoes: Record<string, boolean>
  empresasPermitidas: string[]
  papeisExtras: string[]
  casasPermitidas: string[]
  recebeAlertasEventos: boolean
  campoNoComputador: boolean
}

export function abrirRascunho(grupo: Grupo | null): RascunhoDeGrupo {
  const { nome = '', descricao = '', role, permissoes = {} } = grupo ?? {}
  return {
    nome,
    descricao,
    role: role ?? '',
    modulos: permissoes.modulos ?? [],
    acoes: permissoes.acoes ?? {},
    empresasPermitidas: permissoes.empresasPermitidas ?? [],
    papeisExtras: permissoes.papeisExtras ?? [],
    casasPermitidas: permissoes.casasPermitidas ?? [],
    recebeAlertasEventos: permissoes.recebeAlertasEventos ?? false,
    campoNoComputador: permissoes.campoNoComputador ?? false,
  }
}

export const grupoParaGravar = ({ nome, descricao, role, ...permissoes }: RascunhoDeGrupo): Omit<Grupo, 'id'> => ({
  nome: nome.trim(),
  descricao: descricao.trim(),
  role: role || null,
  permissoes,
})

/** O que se vê e se dá aos membros: em que esta pessoa não mexeu, vale o que um colega pôs com a janela aberta. */
export const nivelQueFica = (
  grupo: Pick<Grupo, 'role'> | null,
  { role }: Pick<RascunhoDeGrupo, 'role'>,
  salvo: Pick<RascunhoDeGrupo, 'role'>,
): RascunhoDeGrupo['role'] => (grupo && role === salvo.role ? (grupo.role ?? '') : role)
