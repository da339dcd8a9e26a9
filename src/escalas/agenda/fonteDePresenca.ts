import { agruparPor } from '@/data/empresa/agruparPor'
import { ehRelogioDePonto, estaAtivo } from '@/ponto/aparelhos/dispositivo'
import { type SaudeDoRelogio, semSinalDesde } from '@/ponto/aparelhos/saude/saude'
import { postosDoRelogio } from '@/ponto/bater/postosDoRelogio'
import type { DispositivoPareado, Ponto } from '@/ponto/tipos'
import type { Posto, Turno } from '../tipos'
import { cobrePorDiaria, inicioDoTurno, MS_POR_HORA } from './turno'

export interface RondaDoPosto {
  id: string
  postoId?: string | null
  tipo?: string
  status?: string
}

const postosComPontoBase = (rondas: readonly RondaDoPosto[]): string[] =>
  rondas.flatMap(({ tipo, status, postoId }) => (tipo === 'permanencia' && status !== 'Inativo' && postoId) || [])

/** Os postos em que um relógio, ou uma ronda de ponto base, pode dizer que alguém chegou. */
export function postosComFonteDePresenca(
  postos: readonly Posto[],
  dispositivos: readonly DispositivoPareado[],
  rondas: readonly RondaDoPosto[],
): Set<string> {
  const relogios = dispositivos.filter(aparelho => estaAtivo(aparelho) && ehRelogioDePonto(aparelho))
  const clientesInteiros = new Set(relogios.filter(r => !postosDoRelogio(r).length).map(({ clienteId }) => clienteId))
  return new Set([
    ...relogios.flatMap(postosDoRelogio),
    ...postos.filter(({ clienteId }) => clienteId && clientesInteiros.has(clienteId)).map(({ id }) => id),
    ...postosComPontoBase(rondas),
  ])
}

interface Fontes {
  postos: readonly Posto[]
  relogios: readonly DispositivoPareado[]
  rondas: readonly RondaDoPosto[]
  saude: readonly SaudeDoRelogio[]
  /** As de toda a gente, à volta dos turnos. */
  batidas: readonly Ponto[]
}

/**
 * Se algo no posto podia dizer, àquela hora, que a pessoa chegou. Quem cobre por diária não bate no relógio dele. Um relógio sem sinal não
 * acusa ninguém, nem depois de voltar, a não ser que entregue o que outros bateram nele quando ela devia entrar: só lhe faltava a rede.
 */
export function leitorDasFontes({ postos, relogios, rondas, saude, batidas }: Fontes): (turno: Turno) => boolean {
  const semSinal = new Map(saude.map(relogio => [relogio.id, semSinalDesde(relogio)]))
  const ids = new Set(relogios.map(({ id }) => id))
  const nosRelogios = agruparPor(
    batidas.filter(({ dispositivoId }) => ids.has(dispositivoId ?? '')),
    ({ postoId }) => postoId,
  )
  const fontes = new Map<number, ReadonlySet<string>>()
  const comPontoBase = new Set(postosComPontoBase(rondas))
  function comFonteAs(ms: number): ReadonlySet<string> {
    const davamSinal = () => relogios.filter(({ id }) => (semSinal.get(id) ?? Number.POSITIVE_INFINITY) > ms)
    const comFonte = fontes.get(ms) ?? postosComFonteDePresenca(postos, davamSinal(), rondas)
    fontes.set(ms, comFonte)
    return comFonte
  }
  return turno => {
    if (cobrePorDiaria(turno)) return !turno.semFonteDePresenca && comPontoBase.has(turno.postoId)
    const inicio = inicioDoTurno(turno) ?? 0
    const bateramNele = nosRelogios
      .get(turno.postoId)
      ?.some(({ data }) => Math.abs(Date.parse(data) - inicio) <= MS_POR_HORA)
    return !!bateramNele || (!turno.semFonteDePresenca && comFonteAs(inicio).has(turno.postoId))
  }
}
