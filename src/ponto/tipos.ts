import type { Instante } from '@nuvem/comum/valores'
import type { Dia, Mes } from '@/data/calendario/dias'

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
  /** Quando se leu pela última vez, pela ficha; ausente no que nasceu com ela. */
  lidoEm?: string
  /** O mesmo rosto no segundo motor; ausente quando não deu para calcular. */
  descriptorV2?: number[]
  descriptorV2Em?: string
  descriptorV2Origem?: 'recomputo'
  /** O mesmo rosto em outra luz, outro ângulo, de óculos. Lê-se com `lerAmostras`. */
  amostras?: { d: number[] }[]
  /** O primeiro número do `descriptor` com que se aprenderam. */
  amostrasDe?: number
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

/** Coleção `clientes_nomes`: tudo o que um tablet sabe dos clientes. */
export interface NomeDoCliente {
  id: string
  nome?: string
  razaoSocial?: string
}

export type TipoDeBatida = 'Entrada' | 'Saída Almoço' | 'Retorno Almoço' | 'Saída'

export type MetodoDaBatida = 'facial' | 'gps' | 'manual' | 'importado'

export type SeloDeLocal =
  'Sem Cerca' | 'Sem Sinal GPS' | 'GPS Validado' | 'GPS Impreciso' | 'Em Trânsito' | 'Fora do Raio'

/** O que as contas leem de uma batida. */
export interface Batida {
  id: string
  funcionarioId: string
  tipo: TipoDeBatida
  /** O instante, como sai de `toISOString()`. */
  data: string
  /** Sem ele, foi lançada à mão. */
  metodo?: MetodoDaBatida
  /** O DP a tirou das contas; a auditoria e o AFD continuam a mostrá-la. Quem e quando, o servidor é que diz. */
  desconsiderada?: { por: string; em: string }
  /** O servidor a recebeu mais de dois dias depois da hora que ela diz, ou de quem já não podia bater por esta pessoa. */
  chegouTarde?: true
}

/** Quem bateu fora do seu posto disse ao relógio que posto cobre, e no lugar de quem. */
export interface CoberturaDaBatida {
  origem: 'relogio'
  postoId: string
  dia: Dia
  noLugarDeId: string | null
  noLugarDeNome: string | null
}

/** Coleção `pontos`: a batida inteira, com a prova de onde e como foi feita. */
export interface Ponto extends Batida {
  funcionarioNome?: string
  postoId?: string | null
  clienteId?: string | null
  clienteNome?: string | null
  /** O id do relógio, ou "cel-" e o uid de quem bateu pelo celular. */
  dispositivoId?: string | null
  dispositivoNome?: string | null
  /** O número da batida no seu aparelho. A que o tem nunca muda nem se apaga. */
  nsr?: number
  hash?: string
  /** A ficha em que foi batida, depois juntada a outra: é este o id que o hash prende. */
  funcionarioIdOriginal?: string
  /** Passou pela prova de vida. */
  liveness?: boolean
  confianca?: number
  geo?: { lat: number; lng: number; precisaoM: number } | null
  geolocalizacao?: SeloDeLocal
  distanciaM?: number | null
  foraDoLocal?: boolean
  foraDaEscala?: true
  cobertura?: CoberturaDaBatida
  /** Quando o servidor a recebeu. */
  dataRegisto?: Instante
  /** Quem a digitou; o servidor é que assina. */
  lancadoPor?: string
  loteImportacaoId?: string
  /** O lote que trouxe o resto da jornada, e o tipo que esta tinha antes dele. */
  acertadaPor?: { loteId: string; antes: TipoDeBatida }
  empresaDaPessoa?: string | null
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

/** Coleções `pontos_do_mes` e `pontos_da_virada`: as batidas de uma pessoa, em qualquer posto. Só o servidor grava. */
export interface BatidasReunidas {
  id: string
  funcionarioId: string
  competencia: Mes
  batidas: Omit<Batida, 'funcionarioId'>[]
}

export type SituacaoLancada = 'presente' | 'atraso' | 'falta' | 'atestado' | 'abono' | 'folga'

/** Coleção `frequencia_ajustes`: o que o DP diz de um dia, acima do que as batidas dizem. O id é pessoa_dia. */
export interface AjusteDeFrequencia {
  id: string
  funcionarioId: string
  data: Dia
  status: SituacaoLancada
  motivo?: string | null
  /** O que valia no dia antes deste lançamento. */
  anterior?: SituacaoLancada | 'automatico'
  porUid?: string
  porNome?: string
  em?: string
  /** O nome é o de quem estava no sistema: foi o servidor que assinou. */
  autoriaConferida?: boolean
  demo?: boolean
}
