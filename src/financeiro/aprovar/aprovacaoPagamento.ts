/*
 * Tells whether a bill still waits for approval, whether the person looking may give it, and why,
 * in a sentence ready for the screen. `aprovacaoDaDespesa` adapts an expense and its
 * spending-limit warning to `situacaoDaAprovacao`, which checks closed status, refusal, the tier
 * from the policy, authorship and then the two levels. The order of those checks decides which
 * reason wins. The result is computed from the arguments on each call, so a change of policy shows
 * at once.
 */
import type { Despesa } from '@/data/lancamentos/despesa'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { aprovacaoPelaPolitica, type CriteriosDaAlcada, type PoliticaDeAprovacao } from './alcadas'

export interface QuemOlha {
  meuId?: string | null
  ehAdmin?: boolean
  papeis?: readonly string[]
  temPermissaoDeAprovar?: boolean
}

/**
 * Both fields are optional because the presence of the object is what marks a refusal: an empty
 * `{}` blocks the bill too.
 */
interface Recusa {
  porNome?: string | null
  motivo?: string | null
}

export interface PedidoDeAprovacao extends Partial<CriteriosDaAlcada> {
  valorCentavos: number
  status?: string
  criadoPorUid?: string
  aprovadoPor?: string | null
  aprovacao1?: { porNome?: string; porUid?: string } | null
  recusa?: Recusa | null
}

export interface SituacaoDaAprovacao {
  precisaAprovar: boolean
  naFila: boolean
  /** Não diz se a conta ainda espera: leia `naFila` antes. */
  possoAprovar: boolean
  /**
   * Left out, not false, when there is no refusal.
   */
  recusada?: true
  papeis: string[]
  niveis?: 2
  nivel?: 1 | 2
  primeiroNivelPor?: string
  motivo: string
}

export const textoDaRecusa = ({ porNome, motivo }: Recusa): string =>
  `Recusado por ${porNome?.trim() || 'quem tem a alçada'}: "${motivo?.trim() || 'sem motivo escrito'}".`

/** Com os campos em nulo, serve tanto de cópia como de mudança a gravar. */
export const limparAprovacao = <T extends object>(registro: T) => ({
  ...registro,
  aprovacao1: null,
  aprovadoPor: null,
  aprovadoPorUid: null,
  aprovadoEm: null,
})

/**
 * A null `falta` means the reader can give the second level, and the sentence then addresses them
 * directly; otherwise it names the role to ask.
 */
export const textoDoPrimeiroNivel = (explicacao: string, porNome: string | undefined, falta: string | null): string =>
  `${explicacao} 1º nível dado por ${porNome || 'alguém'}; ${falta ? `falta o 2º — peça a ${falta}` : 'você dá o 2º e libera o pagamento'}.`

const livre = (motivo: string): SituacaoDaAprovacao => ({
  precisaAprovar: false,
  naFila: false,
  possoAprovar: false,
  papeis: [],
  motivo,
})

export function situacaoDaAprovacao(
  pedido: PedidoDeAprovacao,
  politica: PoliticaDeAprovacao,
  { meuId, ehAdmin, papeis: meus = [], temPermissaoDeAprovar }: QuemOlha = {},
  exigenciaExtra?: string | null,
): SituacaoDaAprovacao {
  const { status, recusa, aprovacao1, valorCentavos } = pedido
  // Comes before the refusal check, so a paid bill that still carries an old refusal is reported
  // as paid and leaves the queue.
  if (status === 'Pago' || status === 'Cancelada')
    return livre(status === 'Pago' ? 'Esta conta já foi paga.' : 'Esta conta foi cancelada.')
  if (recusa) {
    const motivo = `${textoDaRecusa(recusa)} Corrija a conta e use "Reenviar para aprovação" — enquanto isso ela não pode ser paga nem aprovada.`
    // A refused bill stays in the queue but nobody can approve it, administrators included, until
    // the refusal is removed from the record.
    return { precisaAprovar: true, naFila: true, possoAprovar: false, recusada: true, papeis: [], motivo }
  }
  // Without a type the request counts as a payment, so rules limited to purchases do not match it.
  const faixa = aprovacaoPelaPolitica(valorCentavos, politica, { ...pedido, tipo: pedido.tipo ?? 'pagamento' })
  if (!faixa.precisaAprovar && !exigenciaExtra)
    return livre('Nenhuma faixa de aprovação configurada — o pagamento segue direto.')

  const { segundoPapel } = faixa
  // An extra demand with no tier behind it goes to Admin. When there is a tier, its roles stand
  // and the extra demand only adds to the explanation.
  const papeis = faixa.precisaAprovar ? faixa.papeis : ['Admin']
  const explicacao = [faixa.precisaAprovar && faixa.explicacao, exigenciaExtra].filter(Boolean).join(' E: ')
  const naFila = !pedido.aprovadoPor
  const base = { precisaAprovar: true, naFila, possoAprovar: false, papeis }
  // Being an administrator or holding the approval permission stands in for whichever role is
  // asked for.
  const tenho = (pedidos: string[]) => !!(ehAdmin || temPermissaoDeAprovar || pedidos.some(p => meus.includes(p)))

  // Runs before `tenho` is consulted, so administrators are held to it as well. The test on
  // `meuId` keeps an unknown viewer from matching a bill with no recorded creator, since both
  // would be undefined.
  if (politica.quemLancaNaoAprova && meuId && meuId === pedido.criadoPorUid)
    return { ...base, motivo: 'Você lançou esta despesa — quem lança não aprova. Peça a outra pessoa com alçada.' }
  // The second level applies while final approval is missing; once `aprovadoPor` is filled, the
  // code falls through to the general answer below.
  if (segundoPapel && naFila && aprovacao1) {
    const primeiroNivelPor = aprovacao1.porNome ?? ''
    const segundo = { ...base, papeis: [segundoPapel], primeiroNivelPor, ...({ niveis: 2, nivel: 2 } as const) }
    // Also placed ahead of the role check: whoever gave the first level cannot give the second,
    // even when holding both roles.
    if (meuId && aprovacao1.porUid === meuId)
      return { ...segundo, motivo: `Você deu o 1º nível desta conta — o 2º tem de ser outra pessoa (${segundoPapel}).` }
    const possoAprovar = tenho([segundoPapel])
    const motivo = textoDoPrimeiroNivel(explicacao, primeiroNivelPor, possoAprovar ? null : segundoPapel)
    return { ...segundo, possoAprovar, motivo }
  }
  // Reached for single-level bills, for the first of two levels and for bills already approved. In
  // the last case this can still be true while `naFila` is false.
  const possoAprovar = tenho(papeis)
  return {
    ...base,
    possoAprovar,
    ...(segundoPapel && naFila && { niveis: 2, nivel: 1 }),
    motivo: `${explicacao} ${possoAprovar ? 'Você pode aprovar.' : `Peça a ${papeis.join(' ou ')}.`}`,
  }
}

/** O que vale agora: nada fica congelado na conta. */
export interface RegrasDaAprovacao {
  politica: PoliticaDeAprovacao
  /** Por id da conta, o limite de gasto que ela passa. */
  porLimite: ReadonlyMap<string, string>
}

/**
 * Payroll provisions leave before the policy is consulted. For other expenses the refusal is
 * stored under another field name and has to be mapped, or a refused bill would look open.
 */
export const aprovacaoDaDespesa = (
  despesa: Despesa,
  { politica, porLimite }: RegrasDaAprovacao,
  quem?: QuemOlha,
): SituacaoDaAprovacao =>
  ehProvisaoDaFolha(despesa)
    ? livre('Provisão não se paga.')
    : situacaoDaAprovacao({ ...despesa, recusa: despesa.recusaDoPagamento }, politica, quem, porLimite.get(despesa.id))
