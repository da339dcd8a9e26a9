/*
 * Reads a company's downloaded events filtered by one field, either a worker's CPF or an event
 * code, for use inside React components.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { COLECOES_DA_BAIXA_DO_ESOCIAL } from '../eventos/colecoes'
import type { EventoBaixado } from './tipos'

export const useEventosBaixados = (empresaId: string, campo: 'cpf' | 'codigo', valor: string) =>
  useCollection<EventoBaixado>(
    COLECOES_DA_BAIXA_DO_ESOCIAL.eventos,
    onde('empresaId', '==', empresaId),
    onde(campo, '==', valor),
  )
