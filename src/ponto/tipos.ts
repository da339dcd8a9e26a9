import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'

/** Coleção `biometria`: o rosto com que a pessoa bate o ponto. */
export interface BiometriaFacial {
  id: string
  funcionarioId: string
  nome?: string
  /** Os 128 números com que o relógio reconhece o rosto. */
  descriptor?: number[]
  /** Falso: rosto aposentado, o relógio já não o aceita. */
  ativo: boolean
  fotoUrl?: string | null
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

/** Coleção `rostos_cadastrados`: quem tem rosto, sem os números e as fotos que o descrevem. */
export type RostoCadastrado = Pick<BiometriaFacial, 'id' | 'funcionarioId' | 'ativo'>

/** Coleção `dispositivos`: um tablet de ponto, de um posto ou das portas de eventos. */
export interface DispositivoPareado {
  id: string
  nome?: string
  /** Ausente nos quiosques de eventos. */
  postoId?: string | null
  /** Falso: o pareamento foi desfeito. */
  ativo?: boolean
  demo?: boolean
}

export type TipoDeBatida = 'Entrada' | 'Saída Almoço' | 'Retorno Almoço' | 'Saída'

/** Coleção `pontos`: uma batida no relógio. */
export interface Batida {
  id: string
  funcionarioId: string
  funcionarioNome?: string
  postoId?: string | null
  tipo: TipoDeBatida
  /** O instante, em texto ISO. */
  data: string
  metodo?: string
  dispositivoId?: string
  demo?: boolean
}

export type SituacaoLancada = 'presente' | 'atraso' | 'falta' | 'atestado' | 'abono' | 'folga'

/** Coleção `frequencia_ajustes`: o que o DP diz de um dia, acima do que as batidas dizem. O id é pessoa_dia. */
export interface AjusteDeFrequencia {
  id: string
  funcionarioId: string
  data: Dia
  status: SituacaoLancada
  motivo?: string
  demo?: boolean
}
