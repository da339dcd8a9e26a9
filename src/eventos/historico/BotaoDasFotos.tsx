/*
 * Counts the check photos of each event in a period and draws one event's count as a camera
 * button. The hook groups a single reading by event id, so a list of events needs one query and
 * not one per row. An event without photos has no entry in the map, and the button takes missing
 * counts as zero.
 */
import { Camera } from 'lucide-react'
import { useMemo } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { juntarClasses } from '@/data/texto/basico'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PeriodoDosEventos } from '../noite/periodo'
import { restricoesDoPeriodo } from '../noite/useEventosValores'

export interface ContaDasFotos {
  quantidade: number
  /** As em que o rosto não bate com o cadastro. */
  suspeitas: number
}

export function useFotosPorEvento(periodo: Partial<PeriodoDosEventos>): ReadonlyMap<string, ContaDasFotos> {
  // When the period asks for nothing, the hook still runs, as React requires, but on the
  // placeholder collection.
  const { nada, filtros } = restricoesDoPeriodo(periodo)
  const { data } = useCollection(nada ? semColecao : 'eventos_fotos_em_lista', ...filtros)
  return useMemo(() => {
    // Only an explicit `nao_confere` is suspect; a photo with no check yet counts in the total
    // alone.
    const contar = (fotos: typeof data): ContaDasFotos => ({
      quantidade: fotos.length,
      suspeitas: fotos.filter(f => f.conferencia?.veredito === 'nao_confere').length,
    })
    return new Map([...agruparPor(data, f => f.eventoId)].map(([id, fotos]) => [id, contar(fotos)]))
  }, [data])
}

function titulo({ quantidade, suspeitas }: ContaDasFotos): string {
  if (suspeitas) return `${suspeitas} registro(s) em que o rosto NÃO bate com o cadastro`
  return quantidade ? `${quantidade} foto(s) de conferência` : 'Fotos de conferência'
}

export function BotaoDasFotos({ onClick, ...conta }: Partial<ContaDasFotos> & { onClick: () => void }) {
  const { quantidade = 0, suspeitas = 0 } = conta
  // Suspicion outranks the total in colour, title and number: 5 photos with 2 suspect show a red
  // 2, 5 with none show an amber 5, and zero shows just the grey icon.
  const cor = suspeitas ? 'text-red-700' : quantidade ? 'text-amber-700' : 'text-slate-500'
  const dito = titulo({ quantidade, suspeitas })
  return (
    <Botao
      variante="escritorio"
      title={dito}
      aria-label={dito}
      icone={<Camera aria-hidden size={14} />}
      className={juntarClasses('tabular-nums', cor)}
      onClick={onClick}
    >
      {quantidade > 0 && (suspeitas || quantidade)}
    </Botao>
  )
}
