import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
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

const semVale = (porque: string): TratamentoDeAusencia => ({ vt: false, vr: false, porque })

/** O que vale quando a convenção não diz nada. */
export const TRATAMENTO_PADRAO: Readonly<Record<MotivoDeAusencia, TratamentoDeAusencia>> = {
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

export const TUDO_DA: TratamentoDeAusencia = { vt: true, vr: true, porque: '' }

type Ausencia = Pick<Ocorrencia, 'status'> & Partial<Pick<DetalheDaOcorrencia, 'motivo'>>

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

/** Quem não lê os motivos vê só se a ausência é justificada. */
export const motivoDoVale = ({ motivo = '', status }: Ausencia): MotivoDeAusencia =>
  MOTIVOS_POR_COMECO.find(([comeco]) => motivo.startsWith(comeco))?.[1] ?? (status === 'Falta' ? 'falta' : 'atestado')

export const VALES = [
  ['vt', 'VT'],
  ['vr', 'VR'],
  ['va', 'VA'],
] as const

/** Põe por cima do tratamento o que a camada diz: cada vale que ela não cita fica como estava. */
export function aplicarExcecao(
  tratamento: TratamentoDeAusencia,
  motivo: MotivoDeAusencia,
  { regra, origem }: { regra: ExcecaoDeAusencia | null | undefined; origem: string },
): TratamentoDeAusencia {
  const daCamada = regra?.motivos?.[motivo]
  if (!daCamada) return tratamento
  const novo = { ...tratamento }
  const mudou: string[] = []
  for (const [vale, nome] of VALES) {
    const valor = daCamada[vale]
    if (typeof valor !== 'boolean' || valor === (vale === 'va' ? (novo.va ?? novo.vr) : novo[vale])) continue
    novo[vale] = valor
    mudou.push(`${nome} ${valor ? 'não desconta' : 'desconta'}`)
  }
  return mudou.length ? { ...novo, porque: `${tratamento.porque}; ${origem}: ${mudou.join(', ')}` } : tratamento
}

/** Só o que a regra de fato diz. Nula quando não diz nada, ou não cita a cláusula em que se apoia. */
export function normalizarExcecaoDeAusencia(regra: ExcecaoDeAusencia | null | undefined): ExcecaoDeAusencia | null {
  const motivos = Object.entries(regra?.motivos ?? {}).flatMap(([motivo, vales]) => {
    const ditos = VALES.flatMap(([vale]) => (typeof vales?.[vale] === 'boolean' ? [[vale, vales[vale]]] : []))
    return Object.hasOwn(ROTULOS_DAS_AUSENCIAS, motivo) && ditos.length ? [[motivo, Object.fromEntries(ditos)]] : []
  })
  const clausula = regra?.clausula?.trim()
  return motivos.length && clausula ? { motivos: Object.fromEntries(motivos), clausula } : null
}
