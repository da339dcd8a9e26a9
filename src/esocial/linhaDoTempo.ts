import { paraMs } from '@/data/calendario/fuso'
import type { EventoEsocial } from './tipos'

export interface EntradaDaLinhaDoTempo extends Pick<EventoEsocial, 'id' | 'codigo' | 'competencia' | 'situacao'> {
  /** Quando o governo aceitou, ou quando o evento nasceu. */
  quando: EventoEsocial['criadoEm']
  recibo?: string
  /** Uma versão que outra, mais nova, pôs de lado. */
  substituido: boolean
}

const instante = (evento: EventoEsocial) => evento.aceitoEm ?? evento.criadoEm

/** Os eventos de uma pessoa, do mais novo para o mais antigo. */
export const linhaDoTempoEsocial = (eventos: readonly EventoEsocial[]): EntradaDaLinhaDoTempo[] =>
  eventos
    .filter(({ situacao }) => situacao !== 'cancelado')
    .toSorted((a, b) => (paraMs(instante(b)) ?? 0) - (paraMs(instante(a)) ?? 0))
    .map(evento => ({
      id: evento.id,
      codigo: evento.codigo,
      competencia: evento.competencia,
      situacao: evento.situacao,
      quando: instante(evento),
      recibo: evento.recibo,
      substituido: evento.situacao === 'substituido',
    }))

/** O que uma exclusão (S-3000) apaga; vazio quando não se sabe. */
export const codigoExcluido = (
  { referencia, entrada }: EventoEsocial,
  eventos: readonly Pick<EventoEsocial, 'id' | 'codigo'>[],
): string =>
  referencia?.codigoExcluido ||
  eventos.find(({ id }) => id === referencia?.eventoExcluidoId)?.codigo ||
  entrada?.tpEvento ||
  ''
