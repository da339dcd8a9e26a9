import { useDocumentosPorId } from '@/data/leituras/ganchos'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'

const LIDOS_NO_MAXIMO = 100

/** Os eventos por que os outros esperam: os que não estão mais em aberto são lidos um a um. */
export function useEsperados(esperando: readonly EventoEsocial[], abertos: readonly EventoEsocial[]) {
  const porId = new Map(abertos.map(evento => [evento.id, evento]))
  const faltam = new Set(esperando.flatMap(({ dependeDe = [] }) => dependeDe.filter(id => !porId.has(id))))
  const lidos = useDocumentosPorId<EventoEsocial>(COLECOES_DO_ESOCIAL.eventos, [...faltam].slice(0, LIDOS_NO_MAXIMO))
  return new Map([...Object.entries(lidos), ...porId])
}
