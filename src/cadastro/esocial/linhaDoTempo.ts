import type { EventoEsocial } from '@/esocial/tipos'

export interface EntradaDaLinhaDoTempo extends Pick<EventoEsocial, 'id' | 'codigo' | 'rotulo' | 'situacao'> {
  competencia: string | null
  /** Quando o governo aceitou, ou quando o evento nasceu. */
  quando: string
  recibo: string | null
  /** Uma versão que uma retificação ou uma exclusão pôs de lado. */
  substituido: boolean
}

const instante = ({ aceitoEm, criadoEm }: EventoEsocial) => aceitoEm ?? criadoEm ?? ''

/** Os eventos de uma pessoa, do mais novo para o mais antigo. */
export const linhaDoTempoDoEsocial = (eventos: readonly EventoEsocial[]): EntradaDaLinhaDoTempo[] =>
  eventos
    .filter(({ situacao }) => situacao !== 'cancelado')
    .toSorted((a, b) => instante(b).localeCompare(instante(a)))
    .map(evento => ({
      id: evento.id,
      codigo: evento.codigo,
      rotulo: evento.rotulo,
      competencia: evento.competencia ?? null,
      situacao: evento.situacao,
      quando: instante(evento),
      recibo: evento.recibo ?? null,
      substituido: evento.situacao === 'substituido' || evento.situacao === 'excluido',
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
