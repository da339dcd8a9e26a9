import type { Permissoes } from '../tipos'
import { type Ator, atorPode } from './ator'
import { type ColecaoConhecida, leColecaoInteira } from './dados'
import { podeAbrir, podeFazer, semDadosParaOPapel } from './decidir'
import { veTodosOsLocais } from './limites'

type Direito = (role: string | null | undefined, permissoes?: Permissoes | null, isSuperAdmin?: boolean) => boolean

// Ver um dado é ler a coleção onde ele mora: assim a tela nunca promete o que o servidor recusa.
const leitorDe =
  (colecao: ColecaoConhecida): Direito =>
  (role, permissoes, isSuperAdmin = false) =>
    leColecaoInteira(colecao, { role, papeisExtras: permissoes?.papeisExtras, isSuperAdmin })

export const podeVerValores = leitorDe('eventos_valores')
export const podeVerValoresDosEventos = podeVerValores
export const temAcessoAoFinanceiro = leitorDe('despesas')
export const podeVerDadosBancarios = leitorDe('contas_financeiras')
export const podeVerContatosDosClientes = leitorDe('contatos_dos_clientes')
export const podeVerLancamentosDaPrevia = leitorDe('lancamentos_previa')
export const podeVerEscalasZeradas = leitorDe('escalas_zeradas')
/** A ficha inteira, com salário e documentos; quem não pode lê o quadro reduzido. */
export const podeLerFichaCompleta = leitorDe('funcionarios')

/** Quanto paga cada cargo, nos parâmetros do DP: para quem lê os salários das fichas e para quem cuida da tabela. */
export const veSalariosDosCargos = (quem: Ator): boolean =>
  leColecaoInteira('funcionarios', quem) || atorPode(quem, 'dpParametros')

const leOsDecimos = leitorDe('decimos_fechados')
export const podeFecharODecimo: Direito = (role, permissoes, isSuperAdmin = false) =>
  isSuperAdmin || (leOsDecimos(role, permissoes) && podeFazer(role, 'editar', permissoes))

export const podeLerMotivosDasAusencias = (
  role: string | null | undefined,
  papeisExtras: readonly string[] = [],
  isSuperAdmin = false,
): boolean => leColecaoInteira('ocorrencias_detalhe', { role, papeisExtras, isSuperAdmin })

/** Os de todas as ausências: quem só vê alguns clientes não lê os das que houve nos postos dos outros. */
export const leTodosOsMotivos = (quem: Ator): boolean =>
  leColecaoInteira('ocorrencias_detalhe', quem) && veTodosOsLocais(quem)

export const podeConciliar: Direito = (role, permissoes, isSuperAdmin) =>
  podeAbrir(role, 'conciliacao', permissoes, isSuperAdmin)

export const abreOPatrimonio = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  ['equipamentos', 'importacao-bens'].some(tela => podeAbrir(role, tela, permissoes, isSuperAdmin))

/** Quem diz que bens cada posto espera, e os leva e traz. */
export const cuidaDosPostos = (quem: Ator): boolean => abreOPatrimonio(quem) && atorPode(quem, 'patrimonioMover')

/** Para quem pergunta por muitas telas: se os dados de cada uma chegam a esta pessoa. */
export const leDadosDaTela =
  (role: string | null | undefined, papeisExtras: readonly string[] = [], isSuperAdmin = false) =>
  (key: string): boolean =>
    isSuperAdmin || !semDadosParaOPapel(role, key, papeisExtras)

/** O dinheiro das noites. */
export const veValores = ({ role, permissoes, isSuperAdmin }: Ator): boolean =>
  podeVerValoresDosEventos(role, permissoes, isSuperAdmin)

const PAPEIS_QUE_TROCAM_PIX: readonly string[] = ['Admin', 'Financeiro', 'RH']

/** "Admin" como papel extra não conta: só o de base. */
export const podeTrocarPix = (
  role: string | null | undefined,
  extras: readonly string[] = [],
  daEquipe = false,
): boolean =>
  daEquipe ||
  PAPEIS_QUE_TROCAM_PIX.includes(role ?? '') ||
  extras.some(papel => papel !== 'Admin' && PAPEIS_QUE_TROCAM_PIX.includes(papel))

export const trocaPix = ({ role, papeisExtras, isSuperAdmin }: Ator): boolean =>
  podeTrocarPix(role, papeisExtras, isSuperAdmin)
