/*
 * Judges whether a person may approve a payment or a purchase, and what to write if so. Nothing is
 * saved here: the result is a Veredito holding either the reason for refusing or the patch to
 * apply. Both judgements check the document first, then the person's access and roles, and then
 * the approval policy, so the first obstacle found is the one explained. decidirNoLugarDe runs
 * such a judgement twice to cover a substitute.
 */
import type { Dia } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { papeisDaPessoa } from '@/sessao/permissoes/papeis'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { aprovacaoPelaPolitica, type PoliticaDeAprovacao } from './alcadas'
import { aprovacaoDaDespesa, type QuemOlha, textoDoPrimeiroNivel } from './aprovacaoPagamento'

type Perfil = Partial<Pick<PerfilDeUsuario, 'ativo' | 'role' | 'nome' | 'email' | 'permissoes' | 'permissoesModelo'>>
type Grupo = { permissoes?: { papeisExtras?: readonly string[]; acoes?: Readonly<Record<string, unknown>> | null } }

export interface Aprovador {
  uid: string
  perfil: Perfil | null
  grupo?: Grupo | null
}

export interface Julgamento extends Aprovador {
  politica: PoliticaDeAprovacao
  hoje: Dia
}

/**
 * A nivel of 1 means the patch only records the first signature, so ok: true does not always mean
 * the approval is complete.
 */
export type Veredito = { ok: false; motivo: string } | { ok: true; patch: object; nivel?: 1 | 2 }

/** O que a decisão lê de um pedido de compra. */
export interface CompraADecidir {
  estado: string
  itens: readonly { quantidade: number; precoUnitarioCentavos?: number | null }[]
  cotacoes?: readonly { id: string; valorTotalCentavos: number }[]
  cotacaoVencedoraId?: string | null
  empresaId?: string | null
  centroCustoId?: string | null
  criadoPorUid?: string
  aprovacao1?: { porNome?: string; porUid?: string } | null
}

const SEM_ACESSO = 'Usuário sem acesso a este ambiente.'
const nao = (motivo: string): Veredito => ({ ok: false, motivo })

/** Quem tem vários grupos é julgado pela combinação deles. */
export const comoAprovador = ({ uid, perfil, extrasDoGrupo, acoesDoGrupo }: Ator): Aprovador => ({
  uid,
  perfil,
  grupo: { permissoes: { papeisExtras: extrasDoGrupo, acoes: acoesDoGrupo } },
})

/**
 * The person's own extra roles replace the group's, unless the model is 'soma' or they have none
 * of their own. Own ['Suprimentos'] with group ['Financeiro'] gives just Suprimentos as an extra;
 * with 'soma' it gives both. The base role goes in separately through papeisDaPessoa.
 */
function papeisEfetivos(perfil: Perfil | null, grupo?: Grupo | null): string[] {
  const [proprios = [], doGrupo = []] = [perfil?.permissoes?.papeisExtras, grupo?.permissoes?.papeisExtras]
  const soma = perfil?.permissoesModelo === 'soma' || !proprios.length
  return papeisDaPessoa(perfil?.role, [...new Set(soma ? [...proprios, ...doGrupo] : proprios)])
}

/**
 * Under 'soma' a true on either side is enough. Otherwise the person's own setting wins, even a
 * false over the group's true, and the group counts only when their own is undefined. Anything but
 * true is a no.
 */
function temPermissaoDeAcao(perfil: Perfil | null, grupo: Grupo | null | undefined, acao: string): boolean {
  const propria = perfil?.permissoes?.acoes?.[acao]
  const doGrupo = grupo?.permissoes?.acoes?.[acao]
  if (perfil?.permissoesModelo === 'soma') return propria === true || doGrupo === true
  return (propria === undefined ? doGrupo : propria) === true
}

export const quemOlha = ({ uid, perfil, grupo }: Aprovador): QuemOlha => ({
  meuId: uid,
  ehAdmin: perfil?.role === 'Admin',
  papeis: papeisEfetivos(perfil, grupo),
  temPermissaoDeAprovar: temPermissaoDeAcao(perfil, grupo, 'financeiroAprovarPagamento'),
})

export const nomeDeQuemDecide = ({ perfil }: Aprovador): string =>
  perfil?.nome?.trim() || perfil?.email || 'sem identificação'

/**
 * Admin passes whatever list is given, so callers name only the other roles.
 */
const temUmDos = ({ perfil, grupo }: Aprovador, ...aceitos: string[]) =>
  papeisEfetivos(perfil, grupo).some(papel => papel === 'Admin' || aceitos.includes(papel))

/**
 * The patch leaves estado out, so a purchase stays 'aguardando-aprovacao' and can come back for
 * the second signature.
 */
const primeiroNivel = (quem: Julgamento): Veredito => ({
  ok: true,
  nivel: 1,
  patch: { aprovacao1: { porNome: nomeDeQuemDecide(quem), porUid: quem.uid, em: quem.hoje } },
})

const assinatura = (quem: Julgamento) => ({
  aprovadoPor: nomeDeQuemDecide(quem),
  aprovadoPorUid: quem.uid,
  aprovadoEm: quem.hoje,
})

export function decidirAprovacaoDoPagamento({
  despesa,
  porLimite,
  ...quem
}: Julgamento & { despesa: Despesa | null; porLimite?: string | null }): Veredito {
  if (!despesa) return nao('Esta despesa não existe mais.')
  if (!Number.isFinite(despesa.valorCentavos))
    return nao('A despesa está sem valor legível — corrija o valor antes de aprovar.')
  if (quem.perfil?.ativo !== true) return nao(SEM_ACESSO)
  if (!temUmDos(quem, 'Financeiro'))
    return nao('Aprovar pagamento é de quem tem o Contas a Pagar (Admin ou Financeiro).')
  const regras = { politica: quem.politica, porLimite: new Map(porLimite ? [[despesa.id, porLimite]] : []) }
  const { precisaAprovar, naFila, possoAprovar, nivel, motivo } = aprovacaoDaDespesa(despesa, regras, quemOlha(quem))
  // Tested before possoAprovar, so an expense with nothing to approve is explained as such and not
  // as a missing permission.
  if (!precisaAprovar) return nao(`Este pagamento não precisa de aprovação: ${motivo}`)
  if (!naFila) return nao('Este pagamento já foi aprovado.')
  if (!possoAprovar) return nao(motivo)
  return nivel === 1 ? primeiroNivel(quem) : { ok: true, patch: assinatura(quem), ...(nivel && { nivel }) }
}

function totalDosItensConferido(itens: CompraADecidir['itens']): number {
  if (!Array.isArray(itens)) return Number.NaN
  // One unreadable quantity or price makes the whole total NaN, while a missing price counts as 0.
  // Each item is rounded by itself: 1.5 at 333 cents is 499.5, which becomes 500.
  return itens.reduce((total, item) => {
    const quantidade = item?.quantidade
    const preco = item?.precoUnitarioCentavos ?? 0
    return total + ([quantidade, preco].every(Number.isFinite) ? Math.round(quantidade * preco) : Number.NaN)
  }, 0)
}

/** O preço unitário é arredondado, e a soma dos itens pode ficar abaixo do que se vai pagar. */
export const valorDaCompra = ({ itens, cotacoes, cotacaoVencedoraId }: CompraADecidir): number =>
  Math.max(
    totalDosItensConferido(itens),
    cotacoes?.find(({ id }) => id === cotacaoVencedoraId)?.valorTotalCentavos ?? 0,
  )

export function decidirAprovacaoDaCompra({
  compra,
  ...quem
}: Julgamento & { compra: CompraADecidir | null }): Veredito {
  if (!compra) return nao('Este pedido de compra não existe mais.')
  if (compra.estado !== 'aguardando-aprovacao')
    return nao('Este pedido não está aguardando aprovação — recarregue para ver em que etapa ele está.')
  if (quem.perfil?.ativo !== true) return nao(SEM_ACESSO)
  if (!temUmDos(quem, 'Financeiro', 'Suprimentos'))
    return nao('Aprovar compra é de quem tem Compras (Admin, Financeiro ou Suprimentos).')
  const valor = valorDaCompra(compra)
  // Math.max gives NaN when either side is NaN, so a winning quote does not hide an unreadable
  // item.
  if (Number.isNaN(valor))
    return nao('O pedido tem item sem quantidade ou preço legível — corrija os itens antes de aprovar.')

  const { empresaId, centroCustoId, aprovacao1 } = compra
  const faixa = aprovacaoPelaPolitica(valor, quem.politica, { tipo: 'compra', empresaId, centroCustoId })
  const { precisaAprovar, papeis, segundoPapel, explicacao } = faixa
  const patch = { estado: 'aprovado', ...assinatura(quem), aprovacaoAutomatica: !precisaAprovar }
  if (!precisaAprovar) return { ok: true, patch }
  if (quem.politica.quemLancaNaoAprova && compra.criadoPorUid === quem.uid)
    return nao('Você pediu esta compra — quem pede não aprova. Peça a outra pessoa com a alçada.')
  // The second signature must come from another uid that holds segundoPapel. If the policy asks
  // for no second level, an earlier aprovacao1 is ignored and the normal roles decide.
  if (segundoPapel && aprovacao1) {
    if (aprovacao1.porUid === quem.uid)
      return nao(`Você deu o 1º nível desta compra — o 2º tem de ser outra pessoa (${segundoPapel}).`)
    if (temUmDos(quem, segundoPapel)) return { ok: true, patch }
    return nao(textoDoPrimeiroNivel(explicacao, aprovacao1.porNome, segundoPapel))
  }
  if (!temUmDos(quem, ...papeis)) return nao(`${explicacao} Peça a ${papeis.join(' ou ')}.`)
  // With two levels, holding one of papeis gives just the first signature here.
  return segundoPapel ? primeiroNivel(quem) : { ok: true, patch }
}

/** O substituto assina com o seu nome e os direitos do ausente; o que impede um dos dois impede a decisão. */
export function decidirNoLugarDe(
  decidir: (quem: Aprovador) => Veredito,
  substituto: Aprovador,
  ausente: Aprovador,
): Veredito {
  // Judged first with the absent person's own uid, so a rule that blocks that uid, such as having
  // asked for the purchase, still counts.
  const doAusente = decidir(ausente)
  if (!doAusente.ok) return doAusente
  // The second pass keeps the absent person's roles and group but takes the substitute's uid, name
  // and ativo. Its patch is the one returned, so the signature is the substitute's.
  const perfil = { ...ausente.perfil, nome: nomeDeQuemDecide(substituto), ativo: substituto.perfil?.ativo }
  return decidir({ ...ausente, uid: substituto.uid, perfil })
}
