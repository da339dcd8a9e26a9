import type { Tom } from '@/data/ui/avisos/Selo'
import type { DispositivoPareado } from '../../tipos'
import { type ContagemDeFalhas, ETAPAS_DO_RELOGIO, falhasContadas } from '../telemetria/falhas'
import { haQuantoTempo, MS_POR_MINUTO, quandoFoi, tempoParado } from '../tempo'

/** "calado": ligado, mas sem batidas nas horas de sempre. */
export type TipoDeParada = 'calado' | 'sem_sinal'

/** Coleção `relogios_saude`, com o id do relógio: a última conferência dele. */
export interface SaudeDoRelogio {
  id: string
  avaliadoEmMs?: number
  ativo?: boolean
  situacao?: 'normal' | 'aprendendo' | 'parado' | 'desativado'
  primeiraBatidaMs?: number | null
  ultimaBatidaMs?: number | null
  ultimoSinalMs?: number | null
  /** Quando o servidor voltou a responder, ou o relógio deixou de estar desativado: o silêncio de antes disso não é uma parada. */
  voltouEmMs?: number | null
  /** As horas recentes em que alguém bateu: com elas, cada conferência só lê as batidas novas. */
  horasComBatida?: number[]
  /** A parada em aberto. */
  episodio?: { id: string; tipo: TipoDeParada; desdeMs?: number | null } | null
  /** Até que ponto da história do ponto as batidas estão lidas. */
  sequencia?: number | null
  /** As lidas antes da hora que trazem, de um tablet adiantado: contam quando ela chegar. */
  adiantadas?: number[]
}

/** Coleção `relogios_episodios`. */
export interface ParadaDoRelogio {
  id: string
  dispositivoId: string
  dispositivoNome?: string
  onde?: string
  /** Os postos em que então se batia nele, que também se perguntam depois de o relógio ser removido. */
  atendia?: Pick<DispositivoPareado, 'clienteId' | 'postoId' | 'postosIds'>
  tipo: TipoDeParada
  tipoAtual?: TipoDeParada
  desdeMs?: number | null
  abertoEmMs?: number
  fechadoEmMs?: number
  voltouEmMs?: number
  motivoFechamento?: 'desativado'
  falhas?: ContagemDeFalhas
  avisoAbertura?: { ok: boolean; motivo?: string }
}

export interface VeredictoDaSaude {
  tom: Tom
  rotulo: string
  detalhe: string
}

export const CONFERENCIA_VELHA_MS = 45 * MS_POR_MINUTO
const SEM_SINAL_MS = 30 * MS_POR_MINUTO

export const deuSinalHaPouco = (ultimoSinalMs: number | null | undefined, agora: number): boolean =>
  !!ultimoSinalMs && agora - ultimoSinalMs <= SEM_SINAL_MS

/** Desde quando o silêncio deste relógio não diz nada de quem devia bater nele; nulo, se diz. */
export const semSinalDesde = ({ episodio, ultimoSinalMs }: SaudeDoRelogio): number | null =>
  episodio?.tipo === 'sem_sinal' ? Math.max(episodio.desdeMs ?? 0, ultimoSinalMs ?? 0) : null

export const O_QUE_FAZER: Record<TipoDeParada, string> = {
  calado: 'Ligado e sem batidas no horário de sempre. Verifique a tela/câmera e faça uma batida de teste.',
  sem_sinal: 'Verifique se o tablet está ligado, na tomada e com internet.',
}

const veredicto = (tom: Tom, rotulo: string, detalhe: string): VeredictoDaSaude => ({ tom, rotulo, detalhe })

export function veredictoDaSaude(saude: Omit<SaudeDoRelogio, 'id'> | undefined, agora: number): VeredictoDaSaude {
  if (typeof saude?.avaliadoEmMs !== 'number')
    return veredicto('neutro', 'ainda não conferido', 'O sistema confere cada relógio de 15 em 15 minutos.')
  const { avaliadoEmMs, ativo, situacao, episodio, ultimaBatidaMs, ultimoSinalMs } = saude
  const desde = (ms: number | null | undefined) => (ms ? ` desde ${quandoFoi(ms, agora)}` : '')
  if (ativo === false || situacao === 'desativado')
    return veredicto('neutro', 'desativado', 'Relógio desativado — não é conferido.')
  if (agora - avaliadoEmMs > CONFERENCIA_VELHA_MS)
    return veredicto(
      'neutro',
      'sem conferência recente',
      `A última conferência foi ${haQuantoTempo(avaliadoEmMs, agora)}.`,
    )
  if (episodio?.tipo === 'calado') return veredicto('grave', `calado${desde(episodio.desdeMs)}`, O_QUE_FAZER.calado)
  if (episodio?.tipo === 'sem_sinal') {
    const semBatidas = episodio.desdeMs ? `Sem batidas${desde(episodio.desdeMs)}. ` : ''
    return veredicto('grave', `sem sinal${desde(ultimoSinalMs)}`, semBatidas + O_QUE_FAZER.sem_sinal)
  }
  if (situacao === 'aprendendo')
    return veredicto(
      'neutro',
      'aprendendo o horário',
      'Precisa de 3 semanas de batidas para saber o que esperar — até lá, não avisa.',
    )
  if (deuSinalHaPouco(ultimoSinalMs, agora))
    return veredicto(
      'ok',
      'normal',
      ultimaBatidaMs ? `Última batida: ${haQuantoTempo(ultimaBatidaMs, agora)}.` : 'Ligado.',
    )
  return veredicto(
    'atencao',
    ultimoSinalMs ? `sem sinal${desde(ultimoSinalMs)}` : 'nunca deu sinal',
    'Fora do horário de batidas — ainda não é alerta.',
  )
}

export function resumoDasFalhas(falhas: object | null | undefined): string {
  const lista = falhasContadas(falhas)
    .sort(([, a], [, b]) => b - a)
    .map(([etapa, vezes]) => `${vezes} ${ETAPAS_DO_RELOGIO[etapa][vezes === 1 ? 0 : 1]}`)
  return lista.length ? `O relógio registrou ${lista.join(', ')}.` : ''
}

/** Como a parada terminou; nulo enquanto dura. */
export function desfechoDaParada(parada: Partial<ParadaDoRelogio>, agora: number): string | null {
  const { desdeMs, abertoEmMs, fechadoEmMs, voltouEmMs, motivoFechamento } = parada
  if (!fechadoEmMs) return null
  if (motivoFechamento === 'desativado') return 'relógio desativado'
  const volta = voltouEmMs ?? fechadoEmMs
  return `voltou ${quandoFoi(volta, agora)} · parado ${tempoParado(volta - (desdeMs ?? abertoEmMs ?? fechadoEmMs))}`
}

/** O cadastro sabe do desligamento antes da próxima conferência. */
export const veredictoDoRelogio = (relogio: DispositivoPareado, saude: SaudeDoRelogio | undefined, agora: number) =>
  veredictoDaSaude(relogio.ativo === false ? { avaliadoEmMs: agora, ativo: false } : saude, agora)
