import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import type { Grupo, PapelBase, PerfilDeUsuario, PermissoesEfetivas, PessoaDoPortal } from '../tipos'
import { ehSoDaTelevisao } from './abas'
import { ehAcaoEspecial } from './acoes'
import type { Limite } from './colecoes'
import { type ColecaoConhecida, leColecao, linhasDaPessoa } from './dados'
import { podeAbrir, podeAcaoEspecial, podeFazer } from './decidir'
import { combinarGrupos, permissoesEfetivas } from './grupos'
import { camposSoDe, type TabelaDeLeitores } from './leitores'
import { herancasDosLimites, limitesDaPessoa, limitesDe } from './limites'
import { papeisDaPessoa } from './papeis'
import { idsDosGrupos, papelDoPerfil } from './perfil'
import { linhaNoPortal } from './portal'

/** Onde o ambiente guarda os papéis que pôs no lugar dos padrões de algumas ações: ação → lista de papéis. */
export const DOCUMENTO_DOS_PADROES = 'config/acoes'

export type TipoDeConta = 'pessoa' | 'portal' | 'contador' | 'anonima'

/** O que a conta diz de quem entrou, na página e no servidor. */
export interface ContaDoAtor {
  uid: string
  /** Só o endereço confirmado. */
  email: string | null
  tipo: TipoDeConta
  /** Equipe da plataforma: a marca "equipe" da conta, ou um endereço confirmado que está na lista dela. */
  daEquipe: boolean
  /** O único ambiente em que a conta é da equipe; sem ele, é em todos. */
  soAtende?: string
  /** Do colaborador que usa o portal. */
  funcionarioId: string | null
}

interface ContaCrua {
  uid: string
  email: string | null
  anonima: boolean
  marcas: Readonly<Record<string, unknown>>
  daEquipe: boolean
}

const TIPOS_MARCADOS: ReadonlySet<unknown> = new Set<TipoDeConta>(['portal', 'contador'])

export const lerConta = ({ uid, email, anonima, marcas, daEquipe }: ContaCrua): ContaDoAtor => ({
  uid,
  email,
  tipo: TIPOS_MARCADOS.has(marcas.tipo) ? (marcas.tipo as TipoDeConta) : anonima ? 'anonima' : 'pessoa',
  daEquipe: daEquipe && marcas.tipo !== 'contador',
  ...(typeof marcas.equipe === 'string' && { soAtende: marcas.equipe }),
  funcionarioId: typeof marcas.funcionarioId === 'string' ? marcas.funcionarioId : null,
})

export type PerfilDoContador = 'responsavel' | 'assistente'

/** Quem age, no ambiente em que está: é o que toda regra de acesso recebe. */
export interface Ator extends ContaDoAtor {
  /** "" para a conta que ainda não foi posta num ambiente. */
  orgId: string
  nome: string
  /** Nulo para a equipe da plataforma num ambiente de cliente, e para contas sem perfil. */
  perfil: PerfilDeUsuario | null
  /** Nulo também para quem está bloqueado: papel nenhum, nada a fazer. */
  role: PapelBase | null
  /** O papel de base e os extras que valem para ele. */
  papeis: readonly string[]
  papeisExtras: readonly string[]
  /** Os papéis extras que vêm dos grupos. */
  extrasDoGrupo: readonly string[]
  permissoes: PermissoesEfetivas | null
  isSuperAdmin: boolean
  /**
   * A entrada do painel da parede, que fica aberta onde qualquer um passa: só lê o que os cartões mostram, e só grava o registro
   * do aparelho.
   */
  soOlha: boolean
  acoesProprias: Readonly<Record<string, unknown>> | null
  acoesDoGrupo: Readonly<Record<string, unknown>> | null
  padroesDasAcoes: Readonly<Record<string, unknown>>
  /** Só do contador de fora, e só enquanto este ambiente o admite. */
  vinculo?: { perfil: PerfilDoContador; empresas: readonly string[] }
  /** Só do colaborador que usa o portal, e só enquanto o acesso dele está ligado. */
  portal?: { funcionarioId: string; empresaId: string | null }
  /** Só no servidor, e só do tablet da porta de um evento: as fichas de quem lá pode hoje autorizar uma troca. */
  autorizamTrocas?: readonly string[]
  /** O que se conta do que ele fez diz que foi no aplicativo da rua, e não no computador. */
  noAplicativo?: true
}

export interface PartesDoAtor {
  conta: ContaDoAtor
  orgId: string
  perfil: PerfilDeUsuario | null
  /** Os grupos da pessoa que existem. */
  grupos: readonly Grupo[]
  padroesDasAcoes?: Readonly<Record<string, unknown>> | null
  /** O registro que liga e desliga a conta do portal. */
  noPortal?: PessoaDoPortal | null
}

export function montarAtor({ conta, orgId, perfil, grupos, padroesDasAcoes, noPortal }: PartesDoAtor): Ator {
  const role = papelDoPerfil(perfil)
  const ativo = role !== null
  // Um grupo que já não existe não conta; um que não diz nada conta, e quer dizer "sem restrição".
  const [principal, ...outros] = idsDosGrupos(perfil).flatMap(id => {
    const grupo = grupos.find(g => g.id === id)
    return grupo ? [grupo.permissoes ?? {}] : []
  })
  const doGrupo = combinarGrupos(principal, outros)
  const permissoes =
    (ativo &&
      permissoesEfetivas(perfil!.permissoes, doGrupo, {
        modeloSoma: perfil!.permissoesModelo === 'soma',
        role,
        temGrupo: principal !== undefined,
      })) ||
    null
  return {
    ...conta,
    orgId,
    nome: perfil?.nome || conta.email || 'Usuário',
    perfil,
    role,
    papeis: papeisDaPessoa(role, permissoes?.papeisExtras),
    papeisExtras: permissoes?.papeisExtras ?? [],
    extrasDoGrupo: (ativo && doGrupo?.papeisExtras) || [],
    permissoes,
    isSuperAdmin: conta.daEquipe,
    soOlha: role !== 'Admin' && ehSoDaTelevisao(permissoes?.modulos ?? []),
    acoesProprias: ativo ? (perfil!.permissoes?.acoes ?? null) : null,
    acoesDoGrupo: doGrupo?.acoes ?? null,
    padroesDasAcoes: padroesDasAcoes ?? {},
    ...(conta.tipo === 'portal' &&
      conta.funcionarioId &&
      noPortal?.ativo === true && {
        portal: { funcionarioId: conta.funcionarioId, empresaId: noPortal.empresaDaPessoa ?? null },
      }),
  }
}

/** O que é de todas as empresas só se abre a quem atende todas. */
export const cuidaDaPlataforma = ({ isSuperAdmin, soAtende }: Ator): boolean => isSuperAdmin && !soAtende

/** Do console, que fica fora de qualquer ambiente: se esta pessoa da equipe da plataforma atende este. */
export const atendeOAmbiente = (quem: Ator, orgId: string): boolean =>
  cuidaDaPlataforma(quem) || quem.soAtende === orgId

export const temPapel = ({ papeis, isSuperAdmin }: Ator, ...aceitos: readonly string[]): boolean =>
  isSuperAdmin || papeis.some(p => aceitos.includes(p))

/** A mesma resposta de `podeFazer`, com os padrões deste ambiente: o servidor atende vários ao mesmo tempo. */
export function atorPode(ator: Ator, acao: string): boolean {
  if (ator.isSuperAdmin) return true
  if (!ehAcaoEspecial(acao)) return podeFazer(ator.role, acao, ator.permissoes)
  return podeAcaoEspecial(acao, {
    papelBase: ator.role,
    papeis: ator.papeis,
    proprias: ator.acoesProprias,
    doGrupo: ator.acoesDoGrupo,
    padroesDoAmbiente: ator.padroesDasAcoes,
  })
}

/** Quem contrata a empresa lê os registros dos seus postos sem o que é assunto da casa e de quem trabalha nela. */
export function escondeDoCliente(leitores: TabelaDeLeitores<'cliente' | 'casa'>) {
  const daCasa = camposSoDe('casa', leitores)
  return ({ role }: Ator): readonly string[] => (role === 'Cliente' ? daCasa : [])
}

export const acaoDaMudanca = ({ antes, depois }: MudancaDeDocumento): 'inserir' | 'editar' | 'excluir' =>
  depois === null ? 'excluir' : antes === null ? 'inserir' : 'editar'

/** Se as ações que a pessoa tem (inserir, editar, excluir) alcançam esta mudança. */
export const atorPodeMudar = (ator: Ator, mudanca: MudancaDeDocumento): boolean =>
  atorPode(ator, acaoDaMudanca(mudanca))

/** O registro que acompanha outro, como os contatos de um cliente, também nasce de uma edição dele. */
export const atorPodeAcompanhar = (ator: Ator, mudanca: MudancaDeDocumento): boolean =>
  atorPodeMudar(ator, mudanca) || (mudanca.depois !== null && atorPode(ator, 'editar'))

/** Quem só cuida de alguns não cria outro, que não veria. */
export const podeCriarOutro = (ator: Ator | null, limite: Limite): boolean =>
  ator !== null && atorPode(ator, 'inserir') && !limitesDe(ator)[limite].length

/** A quem não pode, não se manda cadastrar lá o que falta. */
export const cadastraNaTela = (ator: Ator, tela: string): boolean =>
  podeAbrir(ator.role, tela, ator.permissoes, ator.isSuperAdmin) && atorPode(ator, 'inserir')

/** Um tablet pode ser levado: o relógio de ponto e o da porta de um evento só leem o que a tela de cada um usa. */
const SO_DO_RELOGIO: ReadonlySet<ColecaoConhecida> = new Set([
  'funcionarios_quadro',
  'postos',
  'escalas',
  'turnos',
  'pontos',
  'clientes_nomes',
])
const SO_DA_PORTA: ReadonlySet<ColecaoConhecida> = new Set([
  'prestadores',
  'biometria_eventos',
  'biometria_eventos_leve',
  'eventos_autorizadores_troca',
])
const ehDoOutroTablet = (colecao: ColecaoConhecida, { role, perfil }: Ator): boolean =>
  role === 'Dispositivo' && (perfil?.dispositivoTipo === 'eventos' ? SO_DO_RELOGIO : SO_DA_PORTA).has(colecao)

/** A metade de leitura da regra de uma coleção, tirada das tabelas únicas de quem lê o quê e dos limites. */
export const leituraDe = (colecao: ColecaoConhecida) => ({
  le: (quem: Ator) => (leColecao(colecao, quem) || !!linhaNoPortal(colecao, quem)) && !ehDoOutroTablet(colecao, quem),
  linhas: (quem: Ator, porId?: boolean) => [
    ...(linhaNoPortal(colecao, quem, porId) ?? []),
    ...(quem.perfil ? linhasDaPessoa(colecao, quem, quem.perfil) : []),
    ...limitesDaPessoa(colecao, quem),
  ],
  herda: herancasDosLimites(colecao),
})

/** O que só o servidor grava. */
export const doServidor = (colecao: ColecaoConhecida, ...indices: string[][]) => ({
  ...leituraDe(colecao),
  escreve: () => false,
  indices,
})
