/*
 * Offers the screen the diárias that a bank statement line of the given days may have paid. It
 * narrows the unpaid ones by date, reads their nights, asks the server for the INSS of those
 * already over, and only then builds the expenses. Each stage waits on the one before.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Despesa } from '@/data/lancamentos/despesa'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { preverRecibo } from '../pagar/chamadas'
import { DIARIAS_POR_ARQUIVO } from '../pagar/elegibilidade'
import { useReciboDoPrestador } from '../recibo/useReciboDoPrestador'
import { DIAS_PARA_SE_PAGAR, deNoitesEncerradas, diariasPorPagar } from './diariasPorPagar'

/** Sem o INSS, só se acham as que saíram inteiras. */
const SEM_O_INSS = { porPresenca: {} }

async function descontos(ids: readonly string[]) {
  const porPresenca = {}
  // The preview goes in slices of DIARIAS_POR_ARQUIVO, one after the other. A slice that returns
  // nothing adds nothing, and its diárias stay without a discount.
  for (let i = 0; i < ids.length; i += DIARIAS_POR_ARQUIVO)
    Object.assign(porPresenca, (await preverRecibo(ids.slice(i, i + DIARIAS_POR_ARQUIVO)))?.porPresenca)
  return { porPresenca }
}

/** As que uma linha do extrato destes dias pode ter pago. */
export function useDiariasPorPagar(periodo: { de?: Dia | null; ate?: Dia | null } | null | undefined) {
  const { de, ate } = periodo ?? {}
  // Without both dates or the right to see values, the hooks still run, but on no collection.
  const vale = usePodeVerValores() && !!de && !!ate
  const desde = vale ? somarDias(de, -DIAS_PARA_SE_PAGAR) : ''
  // The search asks only for the unpaid ones; the date window is applied below, in memory.
  const abertas = useColecaoConferida(vale ? 'eventos_diarias' : semColecao, onde('pagamento', '!=', 'pago'))
  const diarias = useMemo(
    () => (vale ? abertas.data.filter(({ data }) => data >= desde && data <= ate) : []),
    [vale, abertas.data, desde, ate],
  )
  const noites = useColecaoConferida(
    diarias.length ? 'eventos_em_lista' : semColecao,
    onde('data', '>=', desde),
    onde('data', '<=', ate ?? ''),
  )
  const { ligado, pronta } = useReciboDoPrestador()
  const ids = deNoitesEncerradas(diarias, noites.data).map(({ id }) => id)
  // The joined ids are the key, so the discounts are read again only when the set changes; a null
  // key reads nothing.
  const { atual } = useLeitura(ligado && ids.length ? ids.join() : null, () => descontos(ids))
  const calculando = ligado && ids.length > 0 && !atual
  // Null means the rule is off. If the rule is on but the reading ended without a value, the empty
  // table takes its place.
  const recibo = ligado ? (atual?.valor ?? SEM_O_INSS) : null
  const despesas = useMemo(
    (): Despesa[] => (calculando ? [] : diariasPorPagar(diarias, noites.data, recibo)),
    [calculando, diarias, noites.data, recibo],
  )
  // A failed discount isn't reported as an error, since the list still serves those paid in full.
  return { despesas, ...juntarLeituras(abertas, noites, { carregando: calculando || !pronta, erro: null }) }
}
