import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { lembrando } from '@/data/texto/lembrando'
import { FOLGAS_DA_ESCALA_SEMANAL } from './diasDaEscalaSemanal'

export interface FamiliaDeEscala {
  /** O nome, aparado. */
  tipo: string
  familia: 'vazia' | 'semanal' | 'diarista' | 'ciclo' | 'desconhecida'
  /** Quantos dias seguidos de trabalho, de folga, de trabalho… */
  corridas: readonly number[] | null
  cicloDias: number | null
  horasDoPlantao: number | null
}

/** Só diz as folgas que a lotação declara. */
export const ESCALA_ESPECIAL = 'Escala Especial'
const ESCALAS_SEMANAIS: ReadonlySet<string> = new Set([...FOLGAS_DA_ESCALA_SEMANAL.keys(), ESCALA_ESPECIAL])

const MAXIMO_DIAS_DO_CICLO = 60

const corridasValidas = (corridas: readonly number[]): boolean => {
  const soma = corridas.reduce((total, dias) => total + dias, 0)
  return corridas.length > 1 && corridas[0]! > 0 && soma > 1 && soma <= MAXIMO_DIAS_DO_CICLO
}

const ciclo = (tipo: string, corridas: number[], horasDoPlantao: number | null = null): FamiliaDeEscala => ({
  tipo,
  familia: 'ciclo',
  corridas,
  cicloDias: corridas.reduce((soma, dias) => soma + dias, 0),
  horasDoPlantao,
})

const lerFamilia = lembrando((nome): Readonly<FamiliaDeEscala> => {
  const tipo = nome.trim()
  const simples = (familia: FamiliaDeEscala['familia']): FamiliaDeEscala => ({
    tipo,
    familia,
    corridas: null,
    cicloDias: null,
    horasDoPlantao: null,
  })
  if (!tipo) return simples('vazia')
  if (ESCALAS_SEMANAIS.has(tipo)) return simples('semanal')
  if (ehFreelancer({ tipoJornada: tipo })) return simples('diarista')

  const escritas = /^Ciclo (\d{1,2}(?:-\d{1,2})+)$/.exec(tipo)?.[1]
  if (escritas) {
    const corridas = escritas.split('-').map(Number)
    return corridasValidas(corridas) ? ciclo(tipo, corridas) : simples('desconhecida')
  }
  const [, trabalho, folga] = (/^(\d{1,3})x(\d{1,3})$/.exec(tipo) ?? []).map(Number)
  if (trabalho === undefined || folga === undefined) return simples('desconhecida')
  const dias = (trabalho + folga) / 24
  const plantao = trabalho >= 12 && trabalho <= 24 && folga >= 12 && Number.isInteger(dias)
  if (plantao && dias >= 2 && dias <= MAXIMO_DIAS_DO_CICLO) return ciclo(tipo, [1, dias - 1], trabalho)
  return corridasValidas([trabalho, folga]) ? ciclo(tipo, [trabalho, folga]) : simples('desconhecida')
})

export const familiaDaEscala = (nome: string | null | undefined): Readonly<FamiliaDeEscala> =>
  lerFamilia(typeof nome === 'string' ? nome : '')

/** Um dia de serviço em horas seguidas, como o 12x36 e o 24x48. */
export const escalaDePlantao = (nome: string | null | undefined): boolean =>
  familiaDaEscala(nome).horasDoPlantao !== null

/** Nela o domingo e o feriado já vêm compensados (CLT, art. 59-A). */
export const escalaDe12Horas = (nome: string | null | undefined): boolean => familiaDaEscala(nome).horasDoPlantao === 12

/** Dias de trabalho e dias de folga que andam na semana, como o 4x2; um plantão não é. */
export const escalaDeCiclo = (nome: string | null | undefined): boolean =>
  familiaDaEscala(nome).familia === 'ciclo' && !escalaDePlantao(nome)

/** Quantos dias depois de 1º de janeiro de 1970; nulo quando o texto não é um dia. */
export const numeroDoDia = lembrando(dia => diasEntre('1970-01-01', dia))

/** Se o ciclo manda trabalhar no dia; nulo quando a escala não é um ciclo ou não se sabe quando ele começou. */
export function trabalhaNoCiclo(
  dia: Dia,
  tipoJornada: string | null | undefined,
  diaBase: string | null | undefined,
): boolean | null {
  const { corridas, cicloDias } = familiaDaEscala(tipoJornada)
  if (!corridas || !cicloDias) return null
  const base = numeroDoDia(diaBase ?? '')
  const pedido = numeroDoDia(dia)
  if (base === null || pedido === null) return null
  let posicao = (((pedido - base) % cicloDias) + cicloDias) % cicloDias
  let corrida = 0
  while (posicao >= corridas[corrida]!) posicao -= corridas[corrida++]!
  return corrida % 2 === 0
}
