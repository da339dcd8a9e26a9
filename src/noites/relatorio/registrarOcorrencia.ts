/*
 * Saves an incident of the night, with or without a connection, and words the outcome for whoever
 * wrote it.
 */
import { agoraEmISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { type DesfechoDaGravacao, gravarComPendencia } from '@/data/offline/gravarComPendencia'
import type { Evento } from '@/eventos/tipos'
import type { OcorrenciaDoEvento } from '../tipos'

/**
 * Text and author are required. The optional fields replace the defaults, so a given em wins over
 * the current time, while the text is trimmed and the event's ids are set last and cannot be
 * overridden.
 */
type Registro = Pick<OcorrenciaDoEvento, 'texto' | 'autorNome'> &
  Partial<Pick<OcorrenciaDoEvento, 'foto' | 'em' | 'tipo' | 'retificaId' | 'acrescentadaDepois' | 'registradaEm'>>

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

/**
 * The caller's sentence is used just when the write reached the server.
 */
export const fraseDoRegistro = ({ sincronizado }: DesfechoDaGravacao, feita: string): string =>
  sincronizado ? feita : 'Sem sinal: ficou guardada neste aparelho e sobe sozinha.'
