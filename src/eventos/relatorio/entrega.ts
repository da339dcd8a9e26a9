/*
 * Decides whether the night's report may go to the house and words its delivery. porqueNaoEntrega
 * gives the reason for holding it back, and the link message wraps the path built by
 * caminhoDoLink.
 */
import { diaBr } from '@/data/calendario/textos'
import { comPontoFinal } from '@/data/texto/basico'
import { enderecoNoSite } from '@/data/texto/site'
import type { RelatorioDaNoite } from '../tiposDaNoite'
import { relatorioFechado } from './relatorio'

const EM_CORRECAO = {
  link: 'Conclua a correção antes de mandar o link — a casa receberia uma versão pela metade.',
  email: 'Conclua a correção antes de enviar — a casa receberia uma versão pela metade.',
}

export function porqueNaoEntrega(f: Pick<RelatorioDaNoite, 'status'>, via: 'link' | 'email'): string | false {
  if (!relatorioFechado(f)) return 'Feche o relatório primeiro — a entrega vem depois do fechamento.'
  // False means nothing stands in the way, so callers test for a string. Only 'corrigindo' picks a
  // reason here, worded for the channel in `via`.
  return f.status === 'corrigindo' && EM_CORRECAO[via]
}

export const caminhoDoLink = (orgId: string, eventoId: string, token: string): string =>
  `/relatorio-noite/${orgId}/${eventoId}/${token}`

interface DadosDoLink {
  localNome: string
  data: string
  nomeEmpresa: string
  orgId: string
  eventoId: string
  token: string
}

/**
 * comPontoFinal ends the sentence after the house name, which is why no full stop is typed before
 * "Abre".
 */
export const mensagemDoLinkDoRelatorio = (dados: DadosDoLink): string =>
  `Olá! Segue o relatório da ${dados.nomeEmpresa} sobre a noite de ${diaBr(dados.data)} em ${comPontoFinal(dados.localNome)} Abre no celular e dá para salvar em PDF:\n${enderecoNoSite(caminhoDoLink(dados.orgId, dados.eventoId, dados.token))}`
