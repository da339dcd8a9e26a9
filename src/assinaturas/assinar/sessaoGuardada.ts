import { comoMapa } from '@nuvem/comum/valores'
import type { AcoesDoLink, VistaDeQuemAssina, VistaDoLink } from '../contratos'
import type { RespostaDoSignatario } from '../tipos'
import type { RascunhoGuardado } from './rascunhoDaResposta'

/** A resposta que já foi, como a última tela a conta. */
export interface RespostaPronta {
  res: AcoesDoLink['responder']['responde']
  em: string
  resposta: RespostaDoSignatario
}

/** O que a aba guarda de quem assina, para uma página recarregada continuar de onde estava. */
export interface SessaoGuardada {
  v: 1
  abrir: VistaDoLink
  validar: VistaDeQuemAssina
  pronto: RespostaPronta | null
  /** O que a pessoa já fez, enquanto não responde: tirar uma foto ou ir ao certificado pode fechar a página. */
  rascunho?: RascunhoGuardado
}

export const chaveDaSessaoGuardada = (orgId: string, token: string): string => `assinatura:${orgId}:${token}`

function lerPronto(valor: unknown): RespostaPronta | null {
  const { res, em, resposta } = comoMapa(valor)
  return res && typeof em === 'string' && typeof resposta === 'string' ? (valor as RespostaPronta) : null
}

/** Nula quando não serve: a pessoa confirma de novo. Quem já respondeu revê a última tela mesmo com a sessão vencida. */
export function retomarSessaoGuardada(texto: string | null, agora: string): SessaoGuardada | null {
  let lida: unknown
  try {
    lida = JSON.parse(texto ?? '')
  } catch {
    return null
  }
  const { v, abrir, validar, pronto: guardado, rascunho } = comoMapa(lida)
  const { sessao, sessaoExpiraEm, envelope, eu, textos } = comoMapa(validar)
  const inteira =
    v === 1 &&
    !!abrir &&
    typeof sessao === 'string' &&
    !!sessao &&
    Array.isArray(comoMapa(envelope).documentos) &&
    Array.isArray(comoMapa(eu).campos) &&
    !!textos
  if (!inteira) return null
  const pronto = lerPronto(guardado)
  if (!pronto && !(Date.parse(String(sessaoExpiraEm)) > Date.parse(agora))) return null
  return {
    v: 1,
    abrir: abrir as VistaDoLink,
    validar: validar as VistaDeQuemAssina,
    pronto,
    ...(!pronto && !!rascunho && { rascunho: rascunho as RascunhoGuardado }),
  }
}

/** Para quem volta ao link de um documento que já acabou. */
export function prontoDoServidor({
  concluido,
  respondido,
}: Pick<VistaDoLink, 'concluido' | 'respondido'>): RespostaPronta | null {
  const { resposta, respondeuEm, codigoVerificacao } = respondido ?? {}
  if (!concluido || !resposta || !respondeuEm || !codigoVerificacao) return null
  return { res: { ok: true, situacao: 'concluido', codigoVerificacao, respondeuEm }, em: respondeuEm, resposta }
}
