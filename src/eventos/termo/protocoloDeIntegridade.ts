import { somaDoTexto } from '@/data/texto/somaDoTexto'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'

const BASE_DA_VOLTA = 0x9e3779b1

type Presenca = Pick<PresencaDeEvento, 'prestadorId' | 'entradaEm' | 'saidaEm'>

/** O código de uma equipe com os seus horários: qualquer mudança dá outro. Não é um selo, é uma soma para conferir. */
export function protocoloDeIntegridade(
  { id, data }: Pick<Evento, 'id' | 'data'>,
  presencas: readonly Presenca[],
): string {
  const equipe = presencas.map(p => `${p.prestadorId}:${p.entradaEm}:${p.saidaEm ?? ''}`).sort()
  const texto = `${id}|${data}|${presencas.length}|${equipe.join(',')}`
  const aoContrario = texto.split('').reverse().join('')
  return (somaDoTexto(texto) + somaDoTexto(aoContrario, BASE_DA_VOLTA)).toUpperCase()
}
