import type { Posto } from '@/escalas/tipos'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { PapelBase, Permissoes } from '@/sessao/tipos'
import { type Membro, trocarOPrincipal } from '../grupos/membros'
import { type ContribuicaoDoGrupo, permissoesAlemDoGrupo } from './contribuicao'

/** A pessoa como está no formulário. */
export interface RascunhoDePessoa {
  nome: string
  role: PapelBase
  ativo: boolean
  grupoId: string
  funcionarioId: string
  clienteId: string
  postoId: string
  modulos: string[]
  acoes: Record<string, boolean>
  empresasPermitidas: string[]
  casasPermitidas: string[]
  /** Ausente enquanto ninguém o escolhe para esta pessoa: vale o do grupo. */
  recebeAlertasEventos?: boolean
  papeisExtras: string[]
  postosPermitidos: string[]
  clientesPermitidos: string[]
  crachasWhatsapp: string[]
  criaGruposWhatsapp: boolean
  campoNoComputador: boolean
}

export function abrirPessoa(perfil: Membro): RascunhoDePessoa {
  const { nome, role = 'Colaborador', ativo, funcionarioId, clienteId, postoId, permissoes = {} } = perfil
  return {
    nome,
    role,
    ativo: ativo === true,
    grupoId: idsDosGrupos(perfil)[0] ?? '',
    funcionarioId: funcionarioId ?? '',
    clienteId: clienteId ?? '',
    postoId: postoId ?? '',
    modulos: permissoes.modulos ?? [],
    acoes: permissoes.acoes ?? {},
    empresasPermitidas: permissoes.empresasPermitidas ?? [],
    casasPermitidas: permissoes.casasPermitidas ?? [],
    recebeAlertasEventos: permissoes.recebeAlertasEventos,
    papeisExtras: permissoes.papeisExtras ?? [],
    postosPermitidos: permissoes.postosPermitidos ?? [],
    clientesPermitidos: permissoes.clientesPermitidos ?? [],
    crachasWhatsapp: permissoes.crachasWhatsapp ?? [],
    criaGruposWhatsapp: permissoes.criaGruposWhatsapp ?? false,
    campoNoComputador: permissoes.campoNoComputador ?? false,
  }
}

/**
 * Os postos marcados são do cliente que a pessoa via: a quem passa a outro, ou ao escritório, esconderiam todos os outros. Ficam os
 * que passaram com ela ao novo cliente. Quem volta ao que estava em `salva` volta a tê-los: sem nenhum, veria todos.
 */
export function mudarPessoa(
  salva: RascunhoDePessoa,
  aberta: RascunhoDePessoa,
  mudanca: Partial<RascunhoDePessoa>,
  postos: readonly Pick<Posto, 'id' | 'clienteId'>[],
): RascunhoDePessoa {
  const mudada = { ...aberta, ...mudanca }
  const veOMesmo = (outra: RascunhoDePessoa) =>
    outra.clienteId === mudada.clienteId && (outra.role === 'Cliente') === (mudada.role === 'Cliente')
  if (veOMesmo(aberta)) return mudada
  if (veOMesmo(salva)) return { ...mudada, postosPermitidos: salva.postosPermitidos }
  // Também quem ficou um instante sem nenhum, a caminho do novo.
  const outroCliente = mudada.clienteId !== aberta.clienteId && [aberta, salva].some(({ clienteId }) => clienteId)
  const saiDoPortal = aberta.role === 'Cliente' && mudada.role !== 'Cliente'
  if (!outroCliente && !saiDoPortal) return mudada
  const marcados = [...salva.postosPermitidos, ...aberta.postosPermitidos]
  const doNovo = postos.filter(({ id, clienteId }) => clienteId === mudada.clienteId && marcados.includes(id))
  return { ...mudada, postosPermitidos: saiDoPortal ? [] : doNovo.map(({ id }) => id) }
}

/** O mapa inteiro, que toma o lugar do guardado: o que não está aqui some. */
function permissoesParaGravar(rascunho: RascunhoDePessoa, contribuicao: ContribuicaoDoGrupo | null): Permissoes {
  const { modulos, acoes, papeisExtras, empresasPermitidas } = contribuicao
    ? permissoesAlemDoGrupo(rascunho, contribuicao)
    : rascunho
  return {
    modulos,
    acoes,
    empresasPermitidas,
    casasPermitidas: rascunho.casasPermitidas,
    recebeAlertasEventos: rascunho.recebeAlertasEventos,
    papeisExtras,
    postosPermitidos: rascunho.postosPermitidos,
    clientesPermitidos: rascunho.clientesPermitidos,
    crachasWhatsapp: rascunho.crachasWhatsapp,
    criaGruposWhatsapp: rascunho.role !== 'Admin' && rascunho.criaGruposWhatsapp,
    ...(rascunho.campoNoComputador && { campoNoComputador: true }),
  }
}

export interface ComoGravar {
  modeloSoma: boolean
  /** Só quando o grupo soma e há um grupo. */
  contribuicao: ContribuicaoDoGrupo | null
}

export const pessoaParaGravar = (perfil: Membro, rascunho: RascunhoDePessoa, como: ComoGravar): object => ({
  ...(como.modeloSoma && { permissoesModelo: 'soma' }),
  nome: rascunho.nome.trim() || perfil.nome,
  role: rascunho.role,
  ativo: rascunho.ativo,
  // Liberado por alguém, um bloqueio que venha depois já não acaba sozinho quando a pessoa voltar.
  ...(rascunho.ativo && perfil.bloqueadoNaSaida && { bloqueadoNaSaida: false }),
  ...trocarOPrincipal(perfil, rascunho.grupoId),
  funcionarioId: rascunho.funcionarioId || null,
  clienteId: rascunho.clienteId || null,
  postoId: rascunho.postoId || null,
  permissoes: permissoesParaGravar(rascunho, como.contribuicao),
})

/** Um Admin que se tirasse desta tela não teria como voltar a ela. */
export const seTrancaria = ({ role, modulos }: RascunhoDePessoa): boolean =>
  role === 'Admin' && modulos.length > 0 && !modulos.includes('usuarios')
