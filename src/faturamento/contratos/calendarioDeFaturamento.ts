import { type CalendarioDeFaturamento, lerCalendarioDeFaturamento } from '@/cadastro/clientes/preferencias'
import {
  type Dia,
  ehDiaIso,
  ehMes,
  type Mes,
  proximaCompetencia,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, proximoDiaUtil } from '@/data/calendario/diasUteis'
import { diaNoFuso } from '@/data/calendario/fuso'
import { pluralizar } from '@/data/texto/basico'
import { inteiroNaoNegativo } from '../fatura/fatos'

type ComCalendario = { calendarioFaturamento?: unknown }

/** "dia-fixo" e "dia-util" levam `dia`; "apos-emissao" e "apos-atesto", `dias`. */
export type CondicaoDeVencimento = NonNullable<CalendarioDeFaturamento['condicao']>

export interface VencimentoPelaCondicao {
  data: Dia
  condicao: CondicaoDeVencimento
  regra: string
  /** Contado de um dia que ainda não aconteceu. */
  estimado: boolean
}

interface PedidoDeVencimento {
  competencia: Mes
  diaVencimento: number | undefined
  condicao: CondicaoDeVencimento
  faturavelEm: Dia
  calendarioUtil?: CalendarioDeDiasUteis | null
  /** Quando já se sabe o dia da emissão, ou o do atesto. */
  emissao?: Dia | null
  atesto?: string | null
}

const MAIOR_PRAZO_EM_DIAS = 365

export const diasDaCompetencia = (competencia: Mes): number =>
  ehMes(competencia) ? Number(ultimoDiaDoMes(competencia).slice(8)) : 0

/** Num mês mais curto, o último dia dele. */
export const diaDoMesOuOUltimo = (mes: Mes, dia: number): Dia =>
  somarDias(`${mes}-01`, Math.min(dia, diasDaCompetencia(mes)) - 1)

/** Campo a campo, o que o contrato combinou vale mais que o do cliente. */
export const calendarioDoContrato = (
  contrato: ComCalendario,
  cliente: ComCalendario | null,
): CalendarioDeFaturamento => ({
  ...lerCalendarioDeFaturamento(cliente ?? {}),
  ...lerCalendarioDeFaturamento(contrato),
})

/** O dia seguinte ao corte (sem corte, ao fim do mês); havendo dia de envio, o primeiro dali em diante. */
export function faturavelEmDaCompetencia(
  competencia: Mes,
  { diaCorte = 31, diaEnvio }: CalendarioDeFaturamento,
): { faturavelEm: Dia } {
  if (!ehMes(competencia)) return { faturavelEm: '' }
  const aposOCorte = somarDias(diaDoMesOuOUltimo(competencia, diaCorte), 1)
  if (!diaEnvio) return { faturavelEm: aposOCorte }
  const envio = diaDoMesOuOUltimo(competencia, diaEnvio)
  return { faturavelEm: envio >= aposOCorte ? envio : diaDoMesOuOUltimo(proximaCompetencia(competencia), diaEnvio) }
}

/** Aquele dia do mês seguinte ao da competência; "" quando falta o dia. */
export function vencimentoPeloDia(competencia: Mes, diaVencimento: unknown): Dia {
  const dia = inteiroNaoNegativo(diaVencimento)
  return dia && ehMes(competencia) ? diaDoMesOuOUltimo(proximaCompetencia(competencia), dia) : ''
}

function enesimoDiaUtil(mes: Mes, n: number, calendario: CalendarioDeDiasUteis | undefined): Dia {
  let dia = proximoDiaUtil(`${mes}-01`, calendario)
  for (let contados = 1; contados < n; contados++) {
    const seguinte = proximoDiaUtil(somarDias(dia, 1), calendario)
    if (!seguinte.startsWith(mes)) break
    dia = seguinte
  }
  return dia
}

function contarVencimento(pedido: PedidoDeVencimento): Omit<VencimentoPelaCondicao, 'condicao'> | null {
  const { competencia, condicao } = pedido
  const dia = inteiroNaoNegativo(condicao.dia)
  const dias = inteiroNaoNegativo(condicao.dias)
  const depoisDe = (marco: string, quando: Dia | null | undefined) =>
    dias === null || dias > MAIOR_PRAZO_EM_DIAS
      ? null
      : {
          data: somarDias(quando || pedido.faturavelEm, dias),
          regra: `${pluralizar(dias, 'dia', 'dias')} após ${marco}`,
          estimado: !quando,
        }
  if (condicao.tipo === 'apos-emissao') return depoisDe('a emissão', pedido.emissao)
  if (condicao.tipo === 'apos-atesto') return depoisDe('o atesto', pedido.atesto && diaNoFuso(pedido.atesto))
  if (condicao.tipo === 'dia-util' && dia) {
    const data = enesimoDiaUtil(proximaCompetencia(competencia), dia, pedido.calendarioUtil ?? undefined)
    return { data, regra: `${dia}º dia útil do mês seguinte`, estimado: false }
  }
  if (condicao.tipo !== 'dia-fixo') return null
  const fixo = dia || pedido.diaVencimento
  return { data: vencimentoPeloDia(competencia, fixo), regra: `dia ${fixo} do mês seguinte`, estimado: false }
}

/** Nulo quando a condição não se deixa ler. */
export function vencimentoPelaCondicao(pedido: PedidoDeVencimento): VencimentoPelaCondicao | null {
  const contado = ehMes(pedido.competencia) ? contarVencimento(pedido) : null
  return contado && ehDiaIso(contado.data) ? { ...contado, condicao: pedido.condicao } : null
}
