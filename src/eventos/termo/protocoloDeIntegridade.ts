import type { PresencaDeEvento } from '@/noites/tipos'
import type { Evento } from '../tipos'

const BASE_DA_IDA = 0x811c9dc5
const BASE_DA_VOLTA = 0x9e3779b1
const PRIMO = 0x01000193

const misturar = (letras: Iterable<number>, base: number): string => {
  let soma = base
  for (const letra of letras) soma = Math.imul(soma ^ letra, PRIMO) >>> 0
  return soma.toString(16).padStart(8, '0')
}

type Presenca = Pick<PresencaDeEvento, 'prestadorId' | 'entradaEm' | 'saidaEm'>

/** O código de uma equipe com os seus horários: qualquer mudança dá outro. Não é um selo, é uma soma para conferir. */
export function protocoloDeIntegridade(
  { id, data }: Pick<Evento, 'id' | 'data'>,
  presencas: readonly Presenca[],
): string {
  const equipe = presencas.map(p => `${p.prestadorId}:${p.entradaEm}:${p.saidaEm ?? ''}`).sort()
  const texto = `${id}|${data}|${presencas.length}|${equipe.join(',')}`
  const letras = Array.from({ length: texto.length }, (_, i) => texto.charCodeAt(i))
  return (misturar(letras, BASE_DA_IDA) + misturar(letras.toReversed(), BASE_DA_VOLTA)).toUpperCase()
}
