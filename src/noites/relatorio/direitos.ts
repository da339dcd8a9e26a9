import { type Ator, atorPode } from '@/sessao/permissoes/ator'
import { podeAbrir } from '@/sessao/permissoes/decidir'

export const temAba = (ator: Ator, aba: string): boolean =>
  !ator.soOlha && atorPode(ator, 'editar') && podeAbrir(ator.role, aba, ator.permissoes, ator.isSuperAdmin)

export const preencheRelatorio = (ator: Ator): boolean => temAba(ator, 'eventos-campo-relatorio')

/** Quem fecha o relatório também acrescenta o que ficou por registrar. */
export const registraOcorrencia = (ator: Ator): boolean =>
  temAba(ator, 'eventos-campo-ocorrencias') || preencheRelatorio(ator)
