import type { Instante } from '@nuvem/comum/valores'
import type { ExcecaoDeAusencia, LinhaDePerfilDoPosto, ValorAcimaDaConvencao } from '@/beneficios/tipos'
import type { Dia } from '@/data/calendario/dias'

export interface CercaDoPosto {
  lat: number
  lng: number
  raioM: number
  /** Recusa a batida feita fora da cerca. */
  bloquearFora: boolean
}

export interface EnderecoDoPosto {
  logradouro: string
  numero: string
  complemento: string
  bairro: string
  cep: string
  municipio: string
  uf: string
  formatado: string
  origem: 'mapa' | 'digitado' | 'sugerido'
}

/** Uma linha do efetivo que o contrato comprou para o posto. */
export interface LinhaPrevista {
  funcao: string
  quantidade: number
  escala: string
  horaInicio: string
  horaFim: string
  horario: string
  contaTambem?: string[]
}

/** Coleção `postos`. */
export interface Posto {
  id: string
  nome: string
  clienteId: string
  contratoId?: string | null
  status?: string
  geo?: CercaDoPosto | null
  regimeEscala?: 'escala' | 'aberto'
  uf?: string | null
  municipio?: string | null
  fechaNoFeriado?: boolean
  endereco?: EnderecoDoPosto | null
  previstos?: LinhaPrevista[]
  /** A convenção que vale neste posto para cada categoria, quando há mais de uma na praça. */
  convencoes?: Readonly<Record<string, string>>
  /** O cliente serve refeição no local. */
  refeitorioDoTomador?: boolean
  /** Ainda assim a empresa concede o vale. */
  valeMesmoComRefeitorio?: boolean
  valeAcimaDaConvencao?: ValorAcimaDaConvencao[]
  /** Que ausências tiram o vale do dia, pelo contrato com o cliente. */
  descontoDoDiaPeloContrato?: ExcecaoDeAusencia
  perfisDeBeneficio?: LinhaDePerfilDoPosto[]
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

/** Um dia que vale diferente do que a escala manda. */
export interface DiaAjustado {
  data: Dia
  trabalha: boolean
  serie?: string
}

/** Dias em que a escala da pessoa não conta; sem `fim`, ainda não acabaram. */
export interface PeriodoZerado {
  inicio: Dia
  fim?: Dia | null
  canceladoEm?: string | null
}

/** Dias em que a presença é registrada fora deste relógio. */
export interface RegistroExterno {
  inicio: Dia
  fim: Dia
  loteId?: string
}

/** Coleção `escalas`: a pessoa num posto, com a jornada que cumpre nele. */
export interface Lotacao {
  id: string
  funcionarioId: string
  funcionarioNome?: string
  postoId: string
  postoNome?: string
  status?: 'Ativo' | 'Inativo'
  tipoJornada?: string
  horaEntrada?: string
  horaSaida?: string
  /** Nulo: intervalo não declarado. */
  intervaloMin?: number | null
  /** Primeiro dia de trabalho do ciclo. */
  diaBase?: Dia
  /** 0 é domingo; vazia, valem as folgas do próprio tipo de jornada. */
  diasFolga?: number[]
  diasAjustados?: DiaAjustado[]
  escalaZerada?: PeriodoZerado[]
  registroExterno?: RegistroExterno[]
  toleranciaAtrasoMin?: number
  minutosParaFalta?: number
  almocoFixo?: boolean
  almocoSaida?: string
  almocoVolta?: string
  /** Relógios em que a pessoa pode bater; vazia, em qualquer um. */
  dispositivosPermitidos?: string[]
  pontoDesde?: Dia
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}
