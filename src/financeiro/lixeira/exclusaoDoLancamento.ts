/*
 * The rules of the bin, as pure functions: building an exclusion, telling an entry's history,
 * deciding whether it can be restored or erased, and working out the fields each act writes. An
 * entry is in the bin while it carries `exclusao`, whose `statusAnterior` decides how it returns.
 * Restoring removes that mark and moves its reason into `restauracoes`, from where the history
 * still tells it.
 */
import { paraISO } from '@/data/calendario/fuso'
import { ORIGEM_DA_PONTE, ORIGEM_DO_PEDIDO_DE_BENEFICIO } from '@/data/lancamentos/despesa'
import type {
  ColecaoDeLancamentos,
  EntradaDoHistorico,
  Exclusao,
  LancamentoComTrilhas,
  RegistroDeApagamento,
  Restauracao,
} from '@/data/lancamentos/trilhas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { comoLista } from '@/faturamento/fatura/leitura'

type Veredito = { ok: boolean; motivo: string | null }
/**
 * The reason is the verdict: no reason means allowed, so `ok` and `motivo` cannot disagree.
 */
const veredito = (motivo: string | null): Veredito => ({ ok: !motivo, motivo })

/**
 * Goes by the mark and not by the status, since an entry can be cancelled without having been
 * excluded.
 */
export const lancamentoNaLixeira = (lancamento: Pick<LancamentoComTrilhas, 'exclusao'>): boolean =>
  !!lancamento.exclusao

/**
 * `clienteId` is taken out and put back only when defined, so the result has no key holding
 * `undefined`; a null stays.
 */
export const montarExclusao = <Status extends string, Uid extends string | null>({
  clienteId,
  ...exclusao
}: Exclusao<Status, Uid>): Exclusao<Status, Uid> => ({
  ...exclusao,
  motivo: exclusao.motivo.trim(),
  por: exclusao.por || 'financeiro',
  ...(clienteId !== undefined && { clienteId }),
})

/**
 * Text dates stay as they are and other values go through `paraISO`, so that `em` is text on every
 * entry and can be compared as such.
 */
const entrada = (
  tipo: EntradaDoHistorico['tipo'],
  titulo: string,
  { em, por, motivo }: { em?: unknown; por?: string | null; motivo?: string },
): EntradaDoHistorico => ({
  tipo,
  titulo,
  por: por ?? '',
  em: typeof em === 'string' ? em : paraISO(em),
  ...(motivo && { motivo }),
})

/** Excluir também marca `canceladaEm`, sem que tenha havido um cancelamento; na que já estava cancelada, não lhe toca. */
function cancelamentoDe({ cancelamento, canceladaEm, canceladaPor, exclusao }: LancamentoComTrilhas) {
  // A full cancellation record wins over the loose fields.
  if (cancelamento) return [cancelamento]
  // Excluded from "Emitida", `canceladaEm` is just a trace of the exclusion and yields nothing;
  // excluded from "Cancelada", it yields one cancellation.
  const soExcluida = exclusao && exclusao.statusAnterior !== 'Cancelada'
  return canceladaEm && !soExcluida ? [{ em: canceladaEm, por: canceladaPor }] : []
}

/** Do mais antigo ao mais novo. */
export function entradasDoHistorico(lancamento: LancamentoComTrilhas): EntradaDoHistorico[] {
  const { criadoEm, criadoPor, correcoes, estornos, exclusao, restauracoes } = lancamento
  // Acts are grouped by kind and then sorted by instant. The sort is stable, so acts with the same
  // instant keep the order of this list, cancellation before exclusion.
  const atos = [
    ...comoLista(correcoes).map(uma => ({
      ...entrada('correcao', 'Correção', uma),
      mudancas: [...comoLista(uma.mudancas)],
    })),
    ...comoLista(estornos).map(um =>
      entrada(
        'estorno',
        `Baixa desfeita${um.valorPagoCentavos ? ` (${formatarCentavos(um.valorPagoCentavos)})` : ''}`,
        um,
      ),
    ),
    ...cancelamentoDe(lancamento).map(um => entrada('cancelamento', 'Cancelamento', um)),
    ...(exclusao ? [entrada('exclusao', 'Exclusão', exclusao)] : []),
    ...comoLista(restauracoes).map(({ em, por, motivoDaExclusao }) =>
      entrada('restauracao', 'Restauração', {
        em,
        por,
        motivo: motivoDaExclusao && `desfez a exclusão feita por "${motivoDaExclusao}"`,
      }),
    ),
  ].sort((a, b) => a.em.localeCompare(b.em))
  // Creation goes in front without being sorted, and is left out when `criadoEm` is missing.
  return criadoEm ? [entrada('criacao', 'Lançamento', { em: criadoEm, por: criadoPor }), ...atos] : atos
}

const MODULOS_QUE_LANCAM: Readonly<Record<string, string>> = {
  [ORIGEM_DA_PONTE]: 'a Prévia da Folha',
  [ORIGEM_DO_PEDIDO_DE_BENEFICIO]: 'um pedido de benefício (VT/VR/VA)',
}

/** Quem gerou a conta pode já ter lançado outra no lugar: restaurada, seria paga duas vezes. */
export function podeRestaurar(lancamento: LancamentoComTrilhas, modulos = MODULOS_QUE_LANCAM): Veredito {
  if (!lancamentoNaLixeira(lancamento)) return veredito('Este lançamento não está excluído.')
  // A benefit request outranks `origem`. With neither, the empty text matches no module and the
  // entry can be restored.
  const origem = lancamento.beneficioPedido ? ORIGEM_DO_PEDIDO_DE_BENEFICIO : (lancamento.origem ?? '')
  return veredito(
    Object.hasOwn(modulos, origem)
      ? `Quem gerou este lançamento foi ${modulos[origem]} — lance-o de novo por lá, para não ficar em dobro.`
      : null,
  )
}

/** O que tem dinheiro pago não se exclui: tudo volta em aberto, menos a prevista e o que já estava cancelado. */
export function comoRestaurar(
  colecao: ColecaoDeLancamentos,
  { exclusao }: LancamentoComTrilhas,
): { status: string; aviso?: string } {
  // Missing when the entry has no `exclusao`; it then falls to the last line, open and with a
  // warning.
  const anterior = exclusao?.statusAnterior
  const emAberto = colecao === 'faturas' ? 'Emitida' : 'Pendente'
  // Tested before the collection matters, as it holds for faturas and expenses alike.
  if (anterior === 'Cancelada')
    return { status: anterior, aviso: 'Já estava cancelado quando foi excluído: volta cancelado, fora das contas.' }
  if (colecao === 'faturas' && (anterior === 'Prevista' || anterior === 'Paga')) return { status: anterior }
  if (anterior === emAberto) return { status: emAberto }
  // An expense that was "Pago" ends here: it returns as "Pendente", with the warning.
  return { status: emAberto, aviso: 'Volta em aberto — confira se ainda é devido antes de dar baixa.' }
}

/** O que muda no lançamento que sai da lixeira; o campo em `undefined` sai dele. */
export function montarRestauracao<Status extends string>(
  colecao: ColecaoDeLancamentos,
  lancamento: LancamentoComTrilhas,
  ato: Omit<Restauracao, 'motivoDaExclusao'>,
) {
  // Uses the same function that warned the user, so what was announced is what gets written. An
  // entry that returns cancelled keeps its `canceladaEm` and `canceladaPor`; otherwise both go.
  const status = comoRestaurar(colecao, lancamento).status as Status
  return {
    status,
    exclusao: undefined,
    ...(status !== 'Cancelada' && { canceladaEm: undefined, canceladaPor: undefined }),
    restauracoes: [
      ...comoLista(lancamento.restauracoes),
      { ...ato, motivoDaExclusao: lancamento.exclusao?.motivo ?? '' },
    ],
  }
}

/**
 * Matches the start of the id alone, separator included: "compra_9" is caught, "compras9" and
 * "av_1" are not. `podeApagarDeVez` looks first for contract faturas, "ct_", a middle part and six
 * final digits, because they get a message of their own.
 */
const CONTA_COM_FONTE = /^((fixa|folha|complementar|beneficio|rescisao|compra|campo|eventos)_|comissao-)/

/** A rotina só não recria a fatura automática do mês porque encontra o registro dela. */
export const podeApagarDeVez = (id: string): Veredito =>
  veredito(
    /^ct_.+_\d{6}$/.test(id)
      ? 'Esta é a fatura automática de um contrato — apagada de vez, a rotina a criaria de novo. Na lixeira ela já está fora das contas.'
      : CONTA_COM_FONTE.test(id)
        ? 'Este lançamento nasceu de outro registro — apagado de vez, poderia ser lançado de novo. Na lixeira ele já está fora das contas.'
        : null,
  )

/**
 * Fills an empty `contraparte` with a dash and trims the reason; the rest is kept as given.
 */
export const registroDeApagamento = (registro: RegistroDeApagamento): RegistroDeApagamento => ({
  ...registro,
  contraparte: registro.contraparte || '—',
  motivo: registro.motivo.trim(),
})
