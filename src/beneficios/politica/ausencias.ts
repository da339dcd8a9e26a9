import { ehMapa } from '@nuvem/comum/valores'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { ExcecaoDeAusencia, MotivoDeAusencia, TratamentoDeAusencia } from '../tipos'

export const ROTULOS_DAS_AUSENCIAS: Readonly<Record<MotivoDeAusencia, string>> = {
  falta: 'falta',
  atestado: 'atestado',
  acidente: 'acidente de trabalho',
  ferias: 'férias',
  maternidade: 'licença-maternidade',
  'afastamento-inss': 'afastamento pelo INSS',
  licenca: 'licença',
  'licenca-nao-remunerada': 'licença não remunerada',
  suspensao: 'suspensão',
  remoto: 'trabalho remoto',
}

export type Tratamentos = Readonly<Record<MotivoDeAusencia, TratamentoDeAusencia>>

const ehMotivo = (motivo: string): motivo is MotivoDeAusencia => Object.hasOwn(ROTULOS_DAS_AUSENCIAS, motivo)

export const MOTIVOS_DE_SAUDE: ReadonlySet<MotivoDeAusencia> = new Set([
  'atestado',
  'acidente',
  'maternidade',
  'afastamento-inss',
])

const semVale = (porque: string): TratamentoDeAusencia => ({ vt: false, vr: false, porque })

/** O que vale quando a convenção não diz nada. */
export const TRATAMENTO_PADRAO: Tratamentos = {
  falta: semVale('o vale é do dia trabalhado'),
  atestado: semVale('o vale é do dia trabalhado, e a convenção não o estende ao atestado'),
  acidente: semVale('o vale é do dia trabalhado, e a convenção não o estende ao acidente'),
  ferias: semVale('nas férias não há deslocamento nem jornada'),
  maternidade: semVale('na licença não há deslocamento nem jornada'),
  'afastamento-inss': semVale('no afastamento não há deslocamento nem jornada'),
  licenca: semVale('o vale é do dia trabalhado'),
  'licenca-nao-remunerada': semVale('na licença não há deslocamento nem jornada'),
  suspensao: { vt: false, vr: true, porque: 'tirar o vale-refeição seria uma segunda punição' },
  remoto: { vt: false, vr: true, porque: 'em casa não há deslocamento, e a jornada é a mesma' },
}

/** O padrão, com o que a convenção diz de cada ausência por cima. */
export function tratamentosCom(daConvencao: unknown): Tratamentos {
  const legiveis = Object.entries(ehMapa(daConvencao) ? daConvencao : {}).filter(
    ([motivo, dito]) =>
      ehMotivo(motivo) && ehMapa(dito) && typeof dito.vt === 'boolean' && typeof dito.vr === 'boolean',
  )
  return legiveis.length ? { ...TRATAMENTO_PADRAO, ...Object.fromEntries(legiveis) } : TRATAMENTO_PADRAO
}

const MOTIVOS_POR_COMECO: readonly [comeco: string, motivo: MotivoDeAusencia][] = [
  ['ferias', 'ferias'],
  ['acidente', 'acidente'],
  ['maternidade', 'maternidade'],
  ['licenca-maternidade', 'maternidade'],
  ['licenca-nao-remunerada', 'licenca-nao-remunerada'],
  ['licenca', 'licenca'],
  ['suspensao', 'suspensao'],
  ['inss', 'afastamento-inss'],
  ['atestado', 'atestado'],
]

export function motivoDoVale({ motivo, status }: Pick<Ausencia, 'motivo' | 'status'>): MotivoDeAusencia {
  const conhecido = MOTIVOS_POR_COMECO.find(([comeco]) => String(motivo).startsWith(comeco))?.[1]
  if (conhecido) return conhecido
  if (status === 'Falta') return 'falta'
  return motivo ? 'licenca' : 'atestado'
}

export const VALES = [
  ['vt', 'VT'],
  ['vr', 'VR'],
  ['va', 'VA'],
] as const

export type Vale = (typeof VALES)[number][0]

/** Que vales um dia ainda dá. */
export type EfeitoNoVale = Record<Vale, boolean>

export const efeitoDe = ({ vt, vr, va }: TratamentoDeAusencia): EfeitoNoVale => ({ vt, vr, va: va ?? vr })

/** Põe por cima do tratamento o que a camada diz: cada vale que ela não cita fica como estava. */
function aplicarExcecao(
  tratamento: TratamentoDeAusencia,
  motivo: MotivoDeAusencia,
  { regra, origem }: { regra: ExcecaoDeAusencia | null | undefined; origem: string },
): { t: TratamentoDeAusencia; tirou: string[] } {
  const antes = efeitoDe(tratamento)
  const daCamada = regra?.motivos[motivo] ?? {}
  const mudam = VALES.filter(([vale]) => daCamada[vale] === !antes[vale])
  if (!mudam.length) return { t: tratamento, tirou: [] }
  const ditos = mudam.map(([vale, nome]) => `${nome} ${daCamada[vale] ? 'não desconta' : 'desconta'}`)
  // O VA que a camada cita não segue mais o VR, ainda que ela só o confirme.
  const citados = VALES.flatMap(([vale]) => (typeof daCamada[vale] === 'boolean' ? [[vale, daCamada[vale]]] : []))
  return {
    t: {
      ...tratamento,
      ...Object.fromEntries(citados),
      porque: `${tratamento.porque}; ${origem}: ${ditos.join(', ')}`,
    },
    tirou: mudam.flatMap(([vale, nome]) => (daCamada[vale] ? [] : nome)),
  }
}

const MAXIMO_DA_CLAUSULA = 200

/** Só o que a regra de fato diz; nula quando não diz nada. */
export function lerExcecaoDeAusencia(regra: unknown): ExcecaoDeAusencia | null {
  if (!ehMapa(regra) || !ehMapa(regra.motivos)) return null
  const motivos = Object.entries(regra.motivos).flatMap(([motivo, vales]) => {
    if (!ehMotivo(motivo) || !ehMapa(vales)) return []
    const ditos = VALES.flatMap(([vale]) => (typeof vales[vale] === 'boolean' ? [[vale, vales[vale]]] : []))
    return ditos.length ? [[motivo, Object.fromEntries(ditos)]] : []
  })
  const clausula = typeof regra.clausula === 'string' ? regra.clausula.trim().slice(0, MAXIMO_DA_CLAUSULA) : ''
  return motivos.length ? { motivos: Object.fromEntries(motivos), clausula: clausula || null } : null
}

/** Só se grava a regra que cita em que se apoia. */
export function excecaoComClausula(regra: unknown): ExcecaoDeAusencia | null {
  const lida = lerExcecaoDeAusencia(regra)
  return lida?.clausula ? lida : null
}

export interface CamadasDoDia {
  tratamento: Tratamentos
  contratoDoPosto?: ExcecaoDeAusencia | null
  ficha: { excecao?: ExcecaoDeAusencia | null }
}

/** A convenção, o contrato do posto e a exceção da pessoa, nesta ordem; `tirou` é o que só a última tirou. */
export function tratarAusencia({ tratamento, contratoDoPosto, ficha }: CamadasDoDia, motivo: MotivoDeAusencia) {
  const { t } = aplicarExcecao(tratamento[motivo], motivo, { regra: contratoDoPosto, origem: 'contrato do posto' })
  return aplicarExcecao(t, motivo, { regra: ficha.excecao, origem: 'exceção desta pessoa' })
}
