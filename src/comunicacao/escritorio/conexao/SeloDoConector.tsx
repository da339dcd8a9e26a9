/*
 * Turns the connector's situation into a badge: one function picks the words, the other the
 * colour, both from the same object. A trial run gets a prefix in the visible text, but not in the
 * title.
 */
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { rotulosDoConector } from '../waQrMotor/conector'
import type { SituacaoDoConector } from './useEstadoDoConector'

function texto({ estado, carregando, erro, semSinal, conectado }: SituacaoDoConector): string {
  // Order matters: a failed read also leaves no document, and would otherwise read as "no computer
  // paired".
  if (erro) return 'Não consegui ler o estado do conector'
  if (carregando && !estado) return 'carregando…'
  if (semSinal)
    return estado ? 'Conector sem sinal (computador desligado ou sem internet)' : 'Nenhum computador pareado ainda'
  const rotulo = rotulosDoConector[estado?.estado ?? 'desconectado']
  return conectado && estado?.numeroFinal ? `${rotulo} · ${estado.numeroFinal}` : rotulo
}

const tom = ({ estado, carregando, semSinal, conectado }: SituacaoDoConector): Tom => {
  if (carregando && !estado) return 'neutro'
  // Connected comes first, with a trial shown as information instead of success.
  if (conectado) return estado?.ensaio ? 'info' : 'ok'
  return semSinal || estado?.estado === 'encerrada' ? 'grave' : 'atencao'
}

export const SeloDoConector = ({ s }: { s: SituacaoDoConector }) => (
  <Selo tom={tom(s)} title={texto(s)}>
    {s.estado?.ensaio ? `Ensaio · ${texto(s)}` : texto(s)}
  </Selo>
)
