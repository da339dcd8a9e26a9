import { indiceDaHora } from '../telemetria/falhas'
import { MS_POR_DIA } from '../tempo'
import { CONFERENCIA_VELHA_MS, deuSinalHaPouco, type SaudeDoRelogio, type TipoDeParada } from './saude'

export const SEMANA_EM_HORAS = 7 * 24
const SEMANAS_COMPARADAS = [1, 2, 3, 4]
const SEMANAS_PARA_SER_COSTUME = 3
const HORAS_PERDIDAS_PARA_PARAR = 2
/** As quatro semanas de antes da mais antiga das horas conferidas. */
export const MEMORIA_MS = 35 * MS_POR_DIA

export interface Conferencia {
  id: string
  ativo: boolean
  anterior: SaudeDoRelogio | undefined
  /** Os instantes das batidas lidas agora; as que já tinham sido vistas não fazem mal. */
  batidas: readonly number[]
  /** Até que ponto da história do ponto estão lidas. */
  sequencia?: number
  ultimoSinalMs: number | null
  /** As horas em que não se espera batida nenhuma, por mais que seja costume. */
  semNinguem?: (hora: number) => boolean
}

const ehDeCostume = (hora: number, horas: ReadonlySet<number>): boolean =>
  SEMANAS_COMPARADAS.filter(semanas => horas.has(hora - semanas * SEMANA_EM_HORAS)).length >= SEMANAS_PARA_SER_COSTUME

/** As horas de costume que passaram inteiras depois da última batida, ou da volta do servidor ou do relógio desativado. */
function horasPerdidas(
  horas: ReadonlySet<number>,
  desdeMs: number,
  agora: number,
  semNinguem: Conferencia['semNinguem'],
): number {
  const atual = indiceDaHora(agora)
  let perdidas = 0
  for (let hora = Math.max(indiceDaHora(desdeMs) + 1, atual - SEMANA_EM_HORAS); hora < atual; hora++)
    if (ehDeCostume(hora, horas) && !semNinguem?.(hora)) perdidas++
  return perdidas
}

/** A saúde do relógio agora. Uma parada aberta só termina com uma batida, ou com o relógio desativado. */
export function avaliarRelogio(conferencia: Conferencia, agora: number): Required<SaudeDoRelogio> {
  const { id, ativo, anterior } = conferencia
  const batidas = [...conferencia.batidas, anterior?.primeiraBatidaMs, anterior?.ultimaBatidaMs]
    .filter((ms): ms is number => !!ms && ms <= agora)
    .sort((a, b) => a - b)
  const [primeiraBatidaMs = null, ultimaBatidaMs = null] = [batidas[0], batidas.at(-1)]
  const ultimoSinalMs = Math.min(agora, Math.max(conferencia.ultimoSinalMs ?? 0, anterior?.ultimoSinalMs ?? 0)) || null
  const horas = new Set([...(anterior?.horasComBatida ?? []), ...batidas.map(indiceDaHora)])

  const esteveParado =
    !!anterior?.avaliadoEmMs && (anterior.ativo === false || agora - anterior.avaliadoEmMs > CONFERENCIA_VELHA_MS)
  const voltouEmMs = esteveParado ? agora : (anterior?.voltouEmMs ?? null)

  const aberta = anterior?.episodio
  const tipo: TipoDeParada = deuSinalHaPouco(ultimoSinalMs, agora) ? 'calado' : 'sem_sinal'
  const continua = aberta && (ultimaBatidaMs ?? 0) <= (aberta.desdeMs ?? 0)
  const desdeMs = Math.max(ultimaBatidaMs ?? 0, voltouEmMs ?? 0)
  const perdidas = () => horasPerdidas(horas, desdeMs, agora, conferencia.semNinguem)
  const parou = !aberta && ultimaBatidaMs && perdidas() >= HORAS_PERDIDAS_PARA_PARAR
  const parada = continua ? { ...aberta, tipo } : parou ? { id: `${id}_${agora}`, tipo, desdeMs: ultimaBatidaMs } : null
  const aprendendo = !primeiraBatidaMs || agora - primeiraBatidaMs < SEMANAS_PARA_SER_COSTUME * 7 * MS_POR_DIA
  return {
    id,
    avaliadoEmMs: agora,
    ativo,
    situacao: !ativo ? 'desativado' : parada ? 'parado' : aprendendo ? 'aprendendo' : 'normal',
    primeiraBatidaMs,
    ultimaBatidaMs,
    ultimoSinalMs,
    voltouEmMs,
    horasComBatida: [...horas].filter(hora => hora >= indiceDaHora(agora - MEMORIA_MS)).sort((a, b) => a - b),
    episodio: ativo ? parada : null,
    sequencia: conferencia.sequencia ?? null,
    adiantadas: conferencia.batidas.filter(ms => ms > agora),
  }
}
