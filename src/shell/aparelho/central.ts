/*
 * Two yes-or-no rules on who manages the devices: a read-only actor fails both, and the clock rule
 * also requires the right to make that particular change.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { type Ator, atorPodeMudar, temPapel } from '@/sessao/permissoes/ator'

export const ehDaCentralDeAparelhos = (quem: Ator): boolean =>
  !quem.soOlha && temPapel(quem, 'Admin', 'Operacional', 'RH')

export const cuidaDosRelogios = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  ehDaCentralDeAparelhos(quem) && atorPodeMudar(quem, mudanca)
