import type { Ator } from '@/sessao/permissoes/ator'
import { temAba } from '../direitos'

export const preencheRelatorio = (ator: Ator): boolean => temAba(ator, 'eventos-campo-relatorio')

/** Quem fecha o relatório também acrescenta o que ficou por registrar. */
export const registraOcorrencia = (ator: Ator): boolean =>
  temAba(ator, 'eventos-campo-ocorrencias') || preencheRelatorio(ator)
