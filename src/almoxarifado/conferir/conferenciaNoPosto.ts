/*
 * Picks the few goods of a post that are due for a check, and judges a scanned label against that
 * same post. Both functions work purely on the arguments they get, the current time included, and
 * share one test for whether a post holds a good.
 */
import { diasDesde } from '../bens/diasDoBem'
import type { Ativo, LeituraDaAuditoria } from '../tipos'

const BENS_POR_CONFERENCIA = 3
const DIAS_PARA_CONFERIR = 20
const DIAS_DE_ATRASO = 90

const estaNoPosto = ({ posseTipo, posseId }: Ativo, postoId: string): boolean =>
  posseTipo === 'posto' && posseId === postoId

export interface SelecaoDaConferencia {
  /** Os que se pede para conferir agora. */
  itens: Ativo[]
  /** Todos os que estão no posto. */
  doPosto: Ativo[]
  /**
   * Counted over the whole post, so it can be larger than itens, which limite cuts short.
   */
  atrasados: number
  chamada: string
}

/** Uns poucos bens do posto, os que há mais tempo ninguém vê. */
export function selecaoDaConferencia(
  ativos: readonly Ativo[],
  postoId: string,
  agoraMs: number,
  limite = BENS_POR_CONFERENCIA,
): SelecaoDaConferencia {
  const doPosto = ativos.filter(ativo => ativo.estado !== 'baixado' && estaNoPosto(ativo, postoId))
  // A good without a day count becomes Infinity: it passes both thresholds and sorts first.
  const vistos = doPosto.map(ativo => ({ ativo, dias: diasDesde(ativo.vistoEm, agoraMs) ?? Infinity }))
  // Goods seen 100, 25 and 5 days ago give 100 and 25, in that order; of the three, just the first
  // counts as atrasado.
  const itens = vistos
    .filter(({ dias }) => dias >= DIAS_PARA_CONFERIR)
    // Subtrair dois infinitos não diz qual vem antes.
    .sort((a, b) => (a.dias === b.dias ? 0 : b.dias - a.dias))
    .slice(0, Math.max(0, limite))
    .map(({ ativo }) => ativo)
  const chamada = () => {
    if (itens.length) return `Confira ${itens.length} de ${doPosto.length} equipamento(s) deste posto`
    return doPosto.length
      ? 'Tudo conferido por aqui — nada a confirmar agora.'
      : 'Nenhum equipamento da empresa cadastrado neste posto.'
  }
  return {
    itens,
    doPosto,
    atrasados: vistos.filter(({ dias }) => dias >= DIAS_DE_ATRASO).length,
    chamada: chamada(),
  }
}

export interface EtiquetaNoPosto {
  situacao: LeituraDaAuditoria['situacao']
  ativo?: Ativo
  onde?: string
}

export function conferirEtiquetaNoPosto(
  ativoId: string | null,
  ativos: readonly Ativo[],
  postoId: string,
): EtiquetaNoPosto {
  const ativo = ativoId ? ativos.find(({ id }) => id === ativoId) : undefined
  if (!ativo) return { situacao: 'desconhecido' }
  // Tested before the post, so a written-off good still recorded here does not come out as
  // 'confere'.
  if (ativo.estado === 'baixado') return { situacao: 'baixado', ativo }
  if (estaNoPosto(ativo, postoId)) return { situacao: 'confere', ativo }
  return { situacao: 'outro-lugar', ativo, onde: ativo.posseNome || 'outro lugar' }
}
