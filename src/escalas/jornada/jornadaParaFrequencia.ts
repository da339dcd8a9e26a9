import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { JornadaAnterior, Lotacao } from '../tipos'
import { escalaSemRegra } from './escala'
import { ESCALA_ESPECIAL, familiaDaEscala } from './familiaDaEscala'
import type { HorarioDoContrato } from './horarioDoPosto'
import {
  cargaDiariaNaData,
  type JornadaComHistorico,
  jornadaNaData,
  jornadasAnterioresValidas,
  retratoDaJornada,
} from './jornadaPorData'

/** O que a apuração precisa saber da jornada: parte vem da lotação, parte da ficha. */
export interface JornadaDaFrequencia
  extends Pick<
    Lotacao,
    | 'tipoJornada'
    | 'horaEntrada'
    | 'horaSaida'
    | 'intervaloMin'
    | 'diaBase'
    | 'diasFolga'
    | 'jornadasAnteriores'
    | 'diasAjustados'
    | 'escalaZerada'
    | 'registroExterno'
    | 'toleranciaAtrasoMin'
    | 'minutosParaFalta'
  > {
  admissao?: Dia
  desligamento?: Dia
  contratosAnteriores?: Funcionario['contratosAnteriores']
  /** Antes deste dia a pessoa não usava o relógio: nada se julga. */
  pontoDesde?: Dia
  /** Nestes dias a pessoa não tinha lotação nem batia o ponto, como quem é do escritório: não se sabe que faltasse. */
  semLotacao?: readonly Periodo[]
  /** O horário do posto ou do contrato, para a lotação que não tem o seu. */
  horarioPrevisto?: HorarioDoContrato
}

export type PessoaDaFrequencia = Pick<
  Funcionario,
  | 'id'
  | 'admissao'
  | 'desligamentoEm'
  | 'contratosAnteriores'
  | 'pontoDesde'
  | 'horaEntrada'
  | 'criadoEm'
  | 'cargo'
  | 'almocoAutomatico'
  | 'almocoAutomaticoMin'
  | 'anteriores'
>

export const pontoDesdeDaPessoa = ({ pontoDesde, criadoEm }: Omit<PessoaDaFrequencia, 'id'>): Dia | undefined =>
  pontoDesde || diaNoFuso(paraMs(criadoEm)) || undefined

/** Onde a lotação não diz a hora de entrada vale a da ficha, que também já pode ter sido outra. */
function jornadasDeAntes(
  lotacao: Partial<Lotacao> | null | undefined,
  pessoa: Omit<PessoaDaFrequencia, 'id'>,
): JornadaAnterior[] {
  const daLotacao = jornadasAnterioresValidas(lotacao?.jornadasAnteriores)
  const pelaFicha = (pessoa.anteriores ?? []).flatMap(({ campo, ate }): JornadaAnterior[] => {
    if (campo !== 'horaEntrada') return []
    const doDia = daLotacao.find(anterior => anterior.ate >= ate) ?? { ...retratoDaJornada(lotacao ?? {}), ate: '' }
    return doDia.horaEntrada || doDia.ate === ate ? [] : [{ ...doDia, ate }]
  })
  const todas = pelaFicha.length ? jornadasAnterioresValidas([...daLotacao, ...pelaFicha]) : daLotacao
  return todas.map(anterior => ({
    ...anterior,
    horaEntrada: anterior.horaEntrada || naData(pessoa, anterior.ate).horaEntrada,
    diaBase: anterior.diaBase || pessoa.admissao,
  }))
}

export const jornadaParaFrequencia = (
  lotacao: Partial<Lotacao> | null | undefined,
  pessoa: Omit<PessoaDaFrequencia, 'id'> = {},
  horarioPrevisto?: HorarioDoContrato,
): JornadaDaFrequencia => ({
  tipoJornada: lotacao?.tipoJornada,
  horaEntrada: lotacao?.horaEntrada || pessoa.horaEntrada,
  horaSaida: lotacao?.horaSaida,
  intervaloMin: lotacao?.intervaloMin,
  diaBase: lotacao?.diaBase?.trim() || pessoa.admissao,
  diasFolga: lotacao?.diasFolga,
  jornadasAnteriores: jornadasDeAntes(lotacao, pessoa),
  diasAjustados: lotacao?.diasAjustados,
  escalaZerada: lotacao?.escalaZerada,
  registroExterno: lotacao?.registroExterno,
  toleranciaAtrasoMin: lotacao?.toleranciaAtrasoMin,
  minutosParaFalta: lotacao?.minutosParaFalta,
  admissao: pessoa.admissao,
  desligamento: pessoa.desligamentoEm,
  ...(pessoa.contratosAnteriores && { contratosAnteriores: pessoa.contratosAnteriores }),
  pontoDesde: lotacao?.pontoDesde || pontoDesdeDaPessoa(pessoa),
  horarioPrevisto,
})

export type JornadaComPrevisto = JornadaComHistorico & Pick<JornadaDaFrequencia, 'horarioPrevisto'>

/** A jornada do dia. As horas que a lotação não diz são as do posto ou do contrato, que são as da escala de agora. */
export function jornadaComHorario<J extends JornadaComPrevisto>(jornada: J, dia: Dia): J {
  const doDia = jornadaNaData(jornada, dia)
  const { horaEntrada, horaSaida } = jornada.horarioPrevisto ?? {}
  const tem = (doDia.horaEntrada && doDia.horaSaida) || !horaEntrada || doDia.tipoJornada !== jornada.tipoJornada
  return tem ? doDia : { ...doDia, horaEntrada, horaSaida }
}

/** Quantos minutos se devem num dia de trabalho: contra eles se medem o saldo do ponto, as extras da folha e as médias. */
export const cargaDoDia = (jornada: JornadaComPrevisto, dia: Dia): number =>
  cargaDiariaNaData(jornadaComHorario(jornada, dia), dia)

/** O horário que se mostra num dia contado sem batidas; nunca vira batida. */
export const horarioDaEscala = ({
  horaEntrada,
  horaSaida,
  horarioPrevisto,
}: JornadaDaFrequencia): HorarioDoContrato | undefined =>
  horaEntrada && horaSaida ? { horaEntrada, horaSaida, rotulo: 'horário da escala' } : horarioPrevisto

/** Uma jornada em branco ainda deixa julgar o que foi batido; uma que não se conhece, não. */
export const jornadaApuravel = (jornada: JornadaDaFrequencia): boolean =>
  !jornada.tipoJornada?.trim() || !escalaSemRegra(jornada)

export function motivoDaJornadaNaoApuravel({ tipoJornada }: JornadaDaFrequencia): string {
  const { tipo, familia } = familiaDaEscala(tipoJornada)
  if (familia === 'ciclo')
    return `Escala ${tipo} sem data-base: o sistema não sabe em que dia começa o revezamento. Preencha a data-base na lotação (ou a admissão na ficha).`
  if (tipo === ESCALA_ESPECIAL)
    return 'Escala Especial sem os dias de folga declarados: marque na lotação quais dias da semana esta pessoa folga.'
  return `Jornada "${tipo}" não é uma das que o sistema calcula. Escolha uma escala conhecida na lotação, ou declare os dias de folga.`
}

export const MINUTOS_PARA_FALTA_MAXIMO = 120
const MINUTOS_PARA_FALTA = 10
const TOLERANCIA_DE_ATRASO = 5

export type Tolerancias = Partial<Pick<Lotacao, 'toleranciaAtrasoMin' | 'minutosParaFalta'>>

/** O atraso começa sempre antes da falta, ainda que os ajustes digam o contrário. */
export function toleranciasDoPonto(
  jornada: Tolerancias,
  opcoes: Tolerancias,
): { toleranciaMin: number; faltaMin: number } {
  const falta = jornada.minutosParaFalta ?? opcoes.minutosParaFalta ?? MINUTOS_PARA_FALTA
  const tolerancia = jornada.toleranciaAtrasoMin ?? opcoes.toleranciaAtrasoMin ?? TOLERANCIA_DE_ATRASO
  const faltaMin = falta > 0 && falta <= MINUTOS_PARA_FALTA_MAXIMO ? falta : MINUTOS_PARA_FALTA
  const aceita = Number.isFinite(tolerancia) && tolerancia >= 0 ? tolerancia : TOLERANCIA_DE_ATRASO
  return { toleranciaMin: Math.max(0, Math.min(aceita, faltaMin - 1)), faltaMin }
}
