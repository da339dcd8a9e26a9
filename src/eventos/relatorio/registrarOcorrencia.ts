import { agoraEmISO, paraISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { type DesfechoDaGravacao, gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { momentoDaNoite } from '../lancar/foraDaHora'
import type { Evento } from '../tipos'
import type { OcorrenciaDoEvento } from '../tiposDaNoite'

type Registro = Pick<OcorrenciaDoEvento, 'texto' | 'autorNome'> &
  Partial<Pick<OcorrenciaDoEvento, 'foto' | 'em' | 'tipo' | 'retificaId' | 'acrescentadaDepois' | 'registradaEm'>>

/** Quem preenche o relatório com a noite a correr não registra nada "após o evento". */
export const marcaDePosterior = (
  evento: Evento,
  agora: number,
): Pick<OcorrenciaDoEvento, 'acrescentadaDepois' | 'registradaEm'> =>
  evento.encerradoEm || momentoDaNoite(evento, agora) === 'depois'
    ? { acrescentadaDepois: true, registradaEm: paraISO(agora) }
    : {}

/** Sem sinal, ela espera no aparelho e sobe sozinha, com a hora em que foi escrita. */
export const registrarOcorrencia = ({ id, localId }: Evento, registro: Registro): Promise<DesfechoDaGravacao> =>
  gravarComPendencia(
    addItem('eventos_ocorrencias', {
      foto: null,
      em: agoraEmISO(),
      ...registro,
      texto: registro.texto.trim(),
      eventoId: id,
      localId,
    } satisfies Omit<OcorrenciaDoEvento, 'id'>),
    undefined,
    'Ocorrência do evento',
  )

export const fraseDoRegistro = ({ sincronizado }: DesfechoDaGravacao, feita: string): string =>
  sincronizado ? feita : 'Sem sinal: ficou guardada neste aparelho e sobe sozinha.'
