import type { Dia, Mes } from '@/data/calendario/dias'
import type { Fatura } from '../tipos'

/** O que o contrato valia no mês, e por que dias. */
export interface ComoSeMontou {
  valorCentavos: number
  dias: number
  de?: Dia
}

export interface PostoMedido {
  postoId: string
  nome: string
  funcao: string
  quantidadeContratada: number
  valorMensalCentavos: number
  turnosPrevistos: number
  turnosCobertos: number
  /** Quando se apuraram do ponto, ou se escreveram à mão, os turnos cobertos. */
  contadoEm?: string
  /** O que o contrato valia no mês quando alguém escreveu à mão o valor deste posto. */
  escritoCom?: ComoSeMontou
}

/** Os pontos são de falha: quanto mais, maior a glosa. */
export interface IndicadorDoImr {
  id: string
  nome: string
  pontosMaximos: number
  pontosObtidos: number
}

export interface ValoresDaMedicao {
  brutoCentavos: number
  descontoPostoCentavos: number
  glosaImrCentavos: number
  liquidoCentavos: number
  turnosPrevistos: number
  turnosCobertos: number
  fechadaEm: string
}

export interface EntradaDepois {
  postoId: string
  dia: Dia
  em: string
}

/** Coleção `medicoes`. */
export interface Medicao {
  id: string
  contratoId: string
  competencia: Mes
  status: 'Aberta' | 'Fechada' | 'Faturada'
  clienteId: string
  clienteNome: string
  empresaId?: string
  postos: PostoMedido[]
  /** O contrato de quando os postos ganharam o seu valor. */
  montadaCom?: ComoSeMontou
  indicadores: IndicadorDoImr[]
  imr?: { pontosParaMaximo?: number; percentualMaximo?: number }
  /** Congelados ao fechar, com a `faturaPronta`. */
  valores?: ValoresDaMedicao
  faturaPronta?: Omit<Fatura, 'id'>
  faturaGeradaId?: string
  faturasCanceladas?: string[]
  /** As entradas que se bateram, corrigiram ou tiraram nestes postos com os turnos já contados. Só o servidor as escreve. */
  entradasDepois?: EntradaDepois[]
  atesto?: {
    token: string
    enviadoEm: string
    atestadoEm?: string
    divergencia?: string
    divergenciaEm?: string
    /** Quanto a medição valia, já fechada, quando o cliente apontou a divergência. */
    recusadoCentavos?: number | null
  }
}

export interface TurnoPrevisto {
  postoId: string
  data: Dia
  funcionarioId: string
  funcionarioNome: string
  /** Vazio quando a lotação não tem hora de entrada. */
  horario: string
  vinculo: 'clt'
  origem: 'lotacao'
}

export interface LotacaoIgnorada {
  funcionarioId: string
  nome: string
  postoId: string
  motivo: 'inativa' | 'freelancer' | 'jornada-nao-apuravel' | 'fora-do-vinculo'
  explicacao: string
}

export interface ToleranciaDoTurno {
  toleranciaAntesMin: number
  toleranciaDepoisMin: number
}

export interface TurnoMedido {
  postoId: string
  data: Dia
  horario: string
  escaladoId: string
  escaladoNome: string
  coberto: boolean
  cobertoPorId?: string
  cobertoPorNome?: string
  duvida?: 'sem-horario' | 'pessoa-diferente' | 'entrada-fora-da-tolerancia' | 'sem-batida'
  explicacao?: string
}
