import type { Instante } from '@nuvem/comum/valores'
import type { Dia } from '@/data/calendario/dias'
import type { ValoresCongeladosDasFerias } from '@/folha/ferias/recibo'

/** Coleção `ocorrencias`: uma ausência num dia. O motivo mora em `ocorrencias_detalhe`, com o mesmo id. */
export interface Ocorrencia {
  id: string
  funcionarioId: string
  funcionarioNome?: string
  postoId?: string
  data: Dia
  dataFim?: Dia
  status: string
  /** Com as duas horas, a ausência é só de uma parte do dia. */
  horaInicio?: string
  horaFim?: string
  /** É folga concedida: o ponto, que não lê motivos, tira as horas dela do banco. */
  folga?: true
  /** Ausente vale "aprovada". */
  aprovacao?: 'pendente' | 'aprovada' | 'recusada'
  aprovacaoPor?: { uid: string; nome: string; em: string }
  registradoPor?: string
  /** Falso: a empresa não aceitou a ausência de parte do dia, e ela não cobre hora nenhuma. */
  anuenciaEmpresa?: boolean
  /** O lançamento a que o dia pertence: os dias de um mesmo atestado têm o mesmo. */
  grupoId?: string
  /** "agenda": marcada na agenda da escala. */
  origem?: string
  /** Os dias cuja falta, lançada à mão, saiu com esta ausência: caindo ela, a falta volta. */
  abonouFaltas?: Dia[]
  /** A pessoa avisou antes. */
  avisoPrevio?: boolean
  /** O dia em que o atestado foi escrito, e o instante em que chegou ao DP. */
  emitidoEm?: Dia | null
  entregueEm?: string | null
  /** Ausente vale "aceito". Quem tira o dia da conta é `aprovacao`. */
  situacao?: 'recebido' | 'aceito' | 'recusado'
  situacaoPorNome?: string
  situacaoEm?: string
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}

export interface DetalheDaOcorrencia {
  id: string
  funcionarioId: string
  data: Dia
  status: string
  motivo: string
  grupoId?: string
  postoId?: string
  observacao?: string
  comprovanteUrl?: string
  anexos?: string[]
  recusaMotivo?: string | null
  /** É a doença de um afastamento dos últimos 60 dias; nulo, ninguém respondeu. */
  mesmaDoenca?: boolean | null
  acidenteTransito?: '1' | '2' | '3' | null
  /** Só no primeiro dia de um acidente de trabalho; vazio, a CAT não foi emitida. */
  catEmitidaEm?: Dia
  demo?: boolean
}

export interface MedicoDoAtestado {
  nome: string
  conselho: string
  numero: string
  uf: string | null
}

/** Coleção `ocorrencias_saude`, sob o `grupoId` do lançamento. */
export interface SaudeDaAusencia {
  grupoId: string
  funcionarioId: string
  cid?: string | null
  medico?: MedicoDoAtestado | null
  local?: { id: string | null; nome: string } | null
}

/** Quem deixou as férias começarem num dia que a lei protege, e por quê. */
export interface LiberacaoDoArt134 {
  motivo: string
  porUid: string
  porNome?: string
  em: string
  regra: 'CLT art. 134 §3º'
  diaProtegido: Dia
}

/** Coleção `ferias`. */
export interface Ferias {
  id: string
  funcionarioId: string
  funcionarioNome: string
  empresaId: string
  aquisitivoDe: Dia
  aquisitivoAte: Dia
  concessivoAte: Dia
  faltasNoAquisitivo: number
  inicio: Dia
  fim: Dia
  diasGozados: number
  diasAbono: number
  adiantar13: boolean
  status: 'Programada' | 'Cancelada' | 'Paga'
  comunicadoEm?: Dia
  liberacaoArt134?: LiberacaoDoArt134
  pagoEm?: Dia
  /** O recibo como foi pago; nunca se recalcula. */
  valores?: ValoresCongeladosDasFerias
  /** A última prévia que se imprimiu: o dinheiro pode ter saído por ela, e o pagamento só se registrar dias depois. */
  previa?: ValoresCongeladosDasFerias | null
  /** A prévia é a de um pagamento que se desfez: outra que se imprima não toma o lugar do que talvez já saiu. */
  previaFoiPaga?: boolean
  demo?: boolean
  criadoEm?: Instante
  atualizadoEm?: Instante
}
