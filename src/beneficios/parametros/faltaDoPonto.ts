/** Quando sai do vale o dia de escala sem batida nenhuma. */
export type ModoDaFaltaDoPonto = 'pedido' | 'fechamento'

interface EscolhaDoModo {
  modo: ModoDaFaltaDoPonto
  porUid: string | null
  porNome: string | null
  em: string | null
}

export type FaltaDoPonto = Partial<EscolhaDoModo> & { historico?: EscolhaDoModo[] }

const MAXIMO_DO_HISTORICO = 20

/**
 * Whatever is not exactly 'pedido' counts as 'fechamento', including a missing value or 'pedido '
 * with a trailing space.
 */
const modoDe = (modo: unknown): ModoDaFaltaDoPonto => (modo === 'pedido' ? 'pedido' : 'fechamento')

export const modoDaFaltaDoPonto = (config: { beneficioFaltaDoPonto?: FaltaDoPonto | null }): ModoDaFaltaDoPonto =>
  modoDe(config.beneficioFaltaDoPonto?.modo)

export function registroDoModoDaFalta(
  atual: FaltaDoPonto | null | undefined,
  modo: string,
  { uid, nome }: { uid: string; nome: string },
  em: string,
): Required<FaltaDoPonto> {
  // The choice being replaced goes to the end of the history. Without a recognised mode there is
  // no earlier choice to keep, so the history starts empty.
  const anteriores =
    atual?.modo === 'pedido' || atual?.modo === 'fechamento'
      ? [
          ...(Array.isArray(atual.historico) ? atual.historico : []),
          { modo: atual.modo, porUid: atual.porUid ?? null, porNome: atual.porNome ?? null, em: atual.em ?? null },
        ]
      : []
  // Cutting from the end drops the oldest entries; the current choice is not among the twenty.
  return { modo: modoDe(modo), porUid: uid, porNome: nome, em, historico: anteriores.slice(-MAXIMO_DO_HISTORICO) }
}
