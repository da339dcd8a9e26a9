import { normalizarTexto } from '@/data/texto/basico'
import { lembrando } from '@/data/texto/lembrando'
import type { Batida, SituacaoLancada, TipoDeBatida } from '@/ponto/tipos'

export const ORDEM_DAS_BATIDAS: readonly TipoDeBatida[] = ['Entrada', 'Saída Almoço', 'Retorno Almoço', 'Saída']

const normalizado = lembrando(tipo => normalizarTexto(tipo).trim() || 'entrada')

/** O tipo sem acentos nem maiúsculas; a batida que não o diz é uma entrada. */
export const chaveDoTipo = (tipo: string | null | undefined): string => normalizado(tipo ?? '')

export const mesmoTipo = (a: string | null | undefined, b: string | null | undefined): boolean =>
  chaveDoTipo(a) === chaveDoTipo(b)

export const ehEntrada = (tipo: string | null | undefined): boolean => mesmoTipo(tipo, 'Entrada')

/** A importada também veio de um relógio. */
export const foiDigitada = ({ metodo }: Pick<Batida, 'metodo'>): boolean => !metodo || metodo === 'manual'

/** A que alguém digitou ou importou ainda se corrige; a que a pessoa bateu é prova, e só se desconsidera. */
export const batidaSeCorrige = (batida: Pick<Batida, 'metodo'>): boolean =>
  foiDigitada(batida) || batida.metodo === 'importado'

export const SITUACOES_LANCADAS: readonly SituacaoLancada[] = [
  'presente',
  'atraso',
  'falta',
  'atestado',
  'abono',
  'folga',
]

/** Lançadas, o dia não conta horas, ainda que tenha batidas. */
export const situacaoLancadaSemTrabalho = (situacao: string | null | undefined): boolean =>
  situacao === 'falta' || situacao === 'atestado' || situacao === 'abono' || situacao === 'folga'

export const idDoAjuste = (funcionarioId: string, dia: string): string => `${funcionarioId}_${dia}`

const DE_CELULAR = 'cel-'
/** Cada celular numera as suas batidas à parte, sob este id. */
export const idDoCelular = (uid: string | null | undefined): string => DE_CELULAR + (uid?.trim() || 'sem-login')
export const ehIdDeCelular = (dispositivoId: string | null | undefined): boolean =>
  !!dispositivoId?.startsWith(DE_CELULAR)

/** O tablet que outro substituiu entrega o que guardava sob este id: os números dele e os do novo repetem-se. */
export const idDoTabletSubstituido = (dispositivoId: string, uid: string): string => `${dispositivoId}-${uid}`
