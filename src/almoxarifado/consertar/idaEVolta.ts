import { agoraEmMs, paraMs } from '@/data/calendario/fuso'
import { MAIOR_DEMORA_MS } from '@/data/offline/horaDoAparelho'
import { fichaDerivada } from '../bens/fichaDerivada'
import { eventosEfetivos, ordenarEventosDoAtivo } from '../bens/historico'
import type { Ativo, EventoDoAtivo } from '../tipos'

const doConserto = ({ tipo }: EventoDoAtivo): boolean => tipo === 'manutencao-envio' || tipo === 'manutencao-retorno'

/**
 * O bem só vai a conserto se não está lá, e cada ida tem uma volta: duas pessoas que registrassem a mesma somariam o
 * custo duas vezes. `lerOutros` dá os acontecimentos que o bem já tem.
 */
export function consertoVale(
  evento: EventoDoAtivo,
  { estado }: Partial<Ativo>,
  lerOutros: () => readonly EventoDoAtivo[],
) {
  if (!doConserto(evento)) return true
  const outros = lerOutros()
  if (evento.tipo === 'manutencao-envio') {
    const antes = outros.filter(({ quando }) => quando <= evento.quando)
    return (antes.length ? fichaDerivada(antes).estado : estado) !== 'manutencao'
  }
  const idasEVoltas = eventosEfetivos([...outros, evento]).filter(doConserto)
  const aqui = idasEVoltas.findIndex(({ id }) => id === evento.id)
  const ida = idasEVoltas[aqui - 1]
  // Um bem de antes dos acontecimentos pode ter ido sem que a ida ficasse escrita.
  return (
    (ida ? ida.tipo === 'manutencao-envio' : estado === 'manutencao') &&
    idasEVoltas[aqui + 1]?.tipo !== 'manutencao-retorno'
  )
}

/** A última ida ainda não tem volta, também quando o bem já foi entregue a outro: estornou-se a que dizia um valor errado. */
export const faltaAVolta = (eventos: readonly EventoDoAtivo[]): boolean =>
  eventosEfetivos(eventos).findLast(doConserto)?.tipo === 'manutencao-envio'

const LOGO_A_SEGUIR_MS = 3_600_000
/** De mais longe, o servidor punha a volta em agora, e o bem saía das mãos de quem o recebeu depois dela. */
const MAIS_ANTIGA_MS = MAIOR_DEMORA_MS - LOGO_A_SEGUIR_MS

/** A volta que se acaba de estornar, para a escrever de novo: a hora é a dela, ou a assistência passava por atrasada. */
export function voltaQueSeRefaz(eventos: readonly EventoDoAtivo[]): EventoDoAtivo | null {
  const estorno = ordenarEventosDoAtivo(eventos).findLast(({ tipo }) => tipo === 'estorno')
  const volta = eventos.find(({ id, tipo }) => id === estorno?.estornaEventoId && tipo === 'manutencao-retorno')
  const haMenosDe = (ms: number, evento: EventoDoAtivo | undefined) => agoraEmMs() - (paraMs(evento?.quando) ?? 0) < ms
  const aTempo = haMenosDe(LOGO_A_SEGUIR_MS, estorno) && haMenosDe(MAIS_ANTIGA_MS, volta)
  return volta && aTempo && faltaAVolta(eventos) ? volta : null
}
