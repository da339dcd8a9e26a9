import type { Filtro } from '@nuvem/comum/consulta'
import { paraMs } from '@/data/calendario/fuso'
import type { AlertaDeBateria, Aparelho, IntensidadeDoAlerta, TipoDeAparelho } from '@/shell/aparelho/aparelho'
import { MS_POR_MINUTO } from '../tempo'

export interface DegrauDaBateria {
  pct: number
  repetirMin: number
  intensidade: IntensidadeDoAlerta
  avisarCentral: boolean
}

/** O documento `config/bateria`. */
export interface AlertasDeBateria {
  ativo: boolean
  niveis: DegrauDaBateria[]
}

export type GravidadeDaBateria = 'ok' | 'baixa' | 'atencao' | 'critica'

export const INTENSIDADES: Record<
  IntensidadeDoAlerta,
  { rotulo: string; ajuda: string; gravidade: GravidadeDaBateria }
> = {
  aviso: { rotulo: 'Aviso', ajuda: 'Notificação comum no celular.', gravidade: 'baixa' },
  insistente: {
    rotulo: 'Insistente',
    ajuda: 'Notificação de prioridade alta + registro no mensageiro da central.',
    gravidade: 'atencao',
  },
  alarme: {
    rotulo: 'Alarme',
    ajuda: 'Tela cheia com som e vibração, repetindo a cada 1 min até a pessoa confirmar.',
    gravidade: 'critica',
  },
}

export const escadaPadraoDaBateria: readonly DegrauDaBateria[] = [
  { pct: 30, repetirMin: 30, intensidade: 'aviso', avisarCentral: false },
  { pct: 15, repetirMin: 15, intensidade: 'insistente', avisarCentral: true },
  { pct: 5, repetirMin: 5, intensidade: 'alarme', avisarCentral: true },
]

const tiposVigiadosPelaBateria: readonly TipoDeAparelho[] = ['relogio', 'campo']

const LEITURA_VELHA_MS = 30 * MS_POR_MINUTO
const REPETIR_MIN = 30
/** A rotina não passa no segundo exato: sem a folga, "a cada 5 minutos" viraria 10. */
const FOLGA_DA_ROTINA_MS = 30_000

export const ehDegrauValido = (degrau: Partial<DegrauDaBateria> | null): boolean =>
  typeof degrau?.pct === 'number' && degrau.pct > 0 && degrau.pct <= 100

export function normalizarAlertasBateria(
  guardado: { ativo?: unknown; niveis?: unknown } | null | undefined,
): AlertasDeBateria {
  const niveis = (Array.isArray(guardado?.niveis) ? guardado.niveis : []).filter(ehDegrauValido).map(
    ({ pct, repetirMin, intensidade, avisarCentral }): DegrauDaBateria => ({
      pct: Math.max(1, Math.round(pct)),
      repetirMin: Math.max(1, Math.round(Number(repetirMin) || REPETIR_MIN)),
      intensidade: Object.hasOwn(INTENSIDADES, intensidade) ? intensidade : 'aviso',
      avisarCentral: avisarCentral === true,
    }),
  )
  return {
    ativo: guardado?.ativo !== false,
    niveis: niveis.length ? niveis : escadaPadraoDaBateria.map(degrau => ({ ...degrau })),
  }
}

export const mesmaPorcentagem = (um: DegrauDaBateria, outro: DegrauDaBateria): boolean =>
  Math.round(um.pct) === Math.round(outro.pct)

/** Por que esta escada não se pode salvar; nulo quando pode. */
export function problemaDaEscada({ ativo, niveis }: AlertasDeBateria): string | null {
  if (ativo && !niveis.length) return 'Defina ao menos um degrau — ou desligue o alerta no botão acima.'
  if (niveis.some((um, i) => niveis.slice(0, i).some(outro => mesmaPorcentagem(um, outro))))
    return 'Há dois degraus com a mesma porcentagem — ajuste antes de salvar.'
  return null
}

/** O degrau mais baixo a que a carga já chegou. Na tomada, nenhum. */
export const degrauDaBateria = (
  { niveis }: AlertasDeBateria,
  pct: number,
  carregando?: boolean,
): DegrauDaBateria | null =>
  carregando ? null : (niveis.filter(degrau => degrau.pct >= pct).sort((a, b) => a.pct - b.pct)[0] ?? null)

export const gravidadeDoDegrau = (degrau: DegrauDaBateria | null): GravidadeDaBateria =>
  degrau ? INTENSIDADES[degrau.intensidade].gravidade : 'ok'

export function leituraDaBateria(aparelho: Partial<Aparelho>, escada: AlertasDeBateria, agora: number) {
  const { bateria: pct } = aparelho
  if (typeof pct !== 'number' || !Number.isFinite(pct)) return null
  const lidaMs = paraMs(aparelho.bateriaEm)
  const velha = lidaMs === null || agora - lidaMs > LEITURA_VELHA_MS
  const carregando = aparelho.carregando === true
  const degrau = velha ? null : degrauDaBateria(escada, pct, carregando)
  return { pct, carregando, velha, lidaMs, degrau, gravidade: gravidadeDoDegrau(degrau) }
}

/** Um tablet pareado pelo navegador é tão relógio quanto o do aplicativo. */
export const ehVigiado = ({ tipo, dispositivoPareadoId }: Partial<Aparelho>): boolean =>
  !!dispositivoPareadoId || tiposVigiadosPelaBateria.some(vigiado => vigiado === tipo)

/** Cada um chega para haver o que fazer: é vigiado, ou ainda traz o que se escreveu nele enquanto o era. */
export const COM_BATERIA_A_CUIDAR: readonly Filtro[] = [
  ['tipo', 'in', [...tiposVigiadosPelaBateria]],
  ['dispositivoPareadoId', '>', ''],
  ['alertaDeBateria.pct', '>=', 0],
  ['degrauAvisado', '>', 0],
]

/** Um cabo ruim sobe e desce a carga o dia todo: a central só volta a saber de um degrau depois de ele ficar bem para trás. */
const FOLGA_DA_CARGA = 10
export const degrauJaAvisado = ({ bateria = 0, degrauAvisado }: Partial<Aparelho>): number | null =>
  degrauAvisado && bateria < degrauAvisado + FOLGA_DA_CARGA ? degrauAvisado : null

/** O alerta que o aparelho deve ter agora: o mesmo, enquanto não for hora de repetir nem a carga descer um degrau. */
export function alertaDoAparelho(aparelho: Partial<Aparelho>, escada: AlertasDeBateria, agora: number) {
  const leitura = escada.ativo && ehVigiado(aparelho) ? leituraDaBateria(aparelho, escada, agora) : null
  if (!leitura?.degrau) return null
  const { pct, degrau } = leitura
  const anterior = aparelho.alertaDeBateria
  const mesmoDegrau = !!anterior && degrauDaBateria(escada, anterior.pct) === degrau
  const cedo = mesmoDegrau && agora - Date.parse(anterior.em) < degrau.repetirMin * MS_POR_MINUTO - FOLGA_DA_ROTINA_MS
  const alerta: AlertaDeBateria = cedo
    ? anterior
    : { pct, intensidade: degrau.intensidade, em: new Date(agora).toISOString() }
  // Um e-mail por degrau: a repetição é para quem está com o aparelho na mão.
  const avisarCentral = degrau.avisarCentral && !mesmoDegrau && degrau.pct < (degrauJaAvisado(aparelho) ?? Infinity)
  return { alerta, novo: !cedo, degrau, avisarCentral }
}
