import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'

/** O rosto de um colaborador fica em `biometria`; o de um prestador de eventos, em `biometria_eventos`. */
export type BaseDeRostos = 'biometria' | 'biometria_eventos'

/** O rosto com que a pessoa bate o ponto, ou entra num evento. */
export interface BiometriaFacial {
  id: string
  funcionarioId: string
  nome?: string
  /** Os 128 números com que o relógio reconhece o rosto. */
  descriptor?: number[]
  /** Falso: rosto aposentado, o relógio já não o aceita. */
  ativo: boolean
  fotoUrl?: string | null
  /** O mesmo rosto no segundo motor; ausente quando não deu para calcular. */
  descriptorV2?: number[]
  descriptorV2Em?: string
  descriptorV2Origem?: 'recomputo'
  /** O mesmo rosto em outra luz, outro ângulo, de óculos. Lê-se com `lerAmostras`. */
  amostras?: { d: number[] }[]
  amostrasAtualizadaEm?: string
  amostrasOrigem?: 'cadastro'
  amostrasV2?: unknown[]
  substituidoEm?: string
  substituidoMotivo?: string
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
  /** Ausente: um relógio de ponto. */
  tipo?: 'ponto' | 'eventos'
  clienteId?: string | null
  /** O principal, sempre o primeiro de `postosIds`. Ausente nos quiosques de eventos. */
  postoId?: string | null
  /** Vazia: todos os postos do cliente. */
  postosIds?: string[]
  /** O que se digita no tablet para parear. O tablet não recebe o código. */
  deviceId?: string
  codigo?: string
  /** Qualquer colaborador da empresa bate aqui, como cobertura a confirmar. */
  aceitaEmpresaToda?: boolean
  /** Nulo: o modelo padrão da empresa. */
  aparenciaId?: string | null
  eventoLocalId?: string
  eventoLocalNome?: string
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
