/*
 * Builds the write for each change to an order, without saving anything. A transition supplies its
 * patch, and movimento adds the trail entry with the state and totals before and after. The state
 * tests tell an order being checked from one waiting for approval.
 */
import type { AcaoDaTrilhaDoPedido, Autoria, CabecalhoDoPedido, LinhasDoPedido, PedidoBeneficio } from './tipos'

export interface EscritaDoPedido {
  patch: Partial<PedidoBeneficio>
  /** Inteiras, e só quando mudam. */
  linhas?: LinhasDoPedido
}

export type Recusa = { ok: false; motivo: string }
export type ResultadoDaTransicao = Recusa | { ok: true; escrita: EscritaDoPedido }

export const recusar = (motivo: string): Recusa => ({ ok: false, motivo })

type Andamento = Pick<CabecalhoDoPedido, 'estado' | 'emAprovacao'>

/**
 * Both share the state 'conferencia' and differ by `emAprovacao` alone, so testing the state is
 * not enough.
 */
export const naFila = ({ estado, emAprovacao }: Andamento): boolean => estado === 'conferencia' && emAprovacao
export const emConferencia = ({ estado, emAprovacao }: Andamento): boolean => estado === 'conferencia' && !emAprovacao
export const aindaSePrepara = (pedido: Andamento): boolean => pedido.estado === 'rascunho' || emConferencia(pedido)

/** Quem faz uma destas preparou o pedido, e por isso não o aprova. */
const PREPARAM: readonly AcaoDaTrilhaDoPedido[] = [
  'editar-rascunho',
  'congelar',
  'refazer',
  'ajustar',
  'liberar-direito',
  'ciente',
]

const retrato = ({ totais: { pessoas, totalCentavos } }: CabecalhoDoPedido) => ({ pessoas, totalCentavos })

/** Todo movimento deixa uma entrada na trilha, e uma só. */
export function movimento(
  pedido: CabecalhoDoPedido,
  acao: AcaoDaTrilhaDoPedido,
  { porUid, porNome, em }: Autoria,
  patch: EscritaDoPedido['patch'],
  { motivo, linhas }: { motivo?: string | null; linhas?: LinhasDoPedido } = {},
): ResultadoDaTransicao {
  // The patch is applied first so that the trail can show the result. A patch without `totais`
  // records the same figures before and after.
  const novo = { ...pedido, ...patch }
  const entrada = {
    acao,
    de: pedido.estado,
    para: novo.estado,
    antes: retrato(pedido),
    depois: retrato(novo),
    porUid,
    porNome,
    em,
    motivo: motivo?.trim() || null,
  }
  // A person is added once, however often they act. The list and the trail are spread after the
  // patch, so they replace any the patch brings.
  const preparo = PREPARAM.includes(acao) && { preparadores: [...new Set([...pedido.preparadores, porUid])] }
  return {
    ok: true,
    escrita: { patch: { ...patch, ...preparo, trilha: [...pedido.trilha, entrada] }, ...(linhas && { linhas }) },
  }
}
