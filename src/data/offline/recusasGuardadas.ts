import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { colecaoDoDocumento, lugarDaColecao } from '@nuvem/comum/caminhos'
import { dataHoraBrAs } from '../calendario/textos'
import { ehAuditada, nomeDoTipo } from '../trilha/colecoes'
import { recusarPendencia, registrarPendencia } from './pendencias'

/** O que a pessoa gravou, sem o que o sistema escreve junto; nulo quando foi só isso. */
export function rotuloDaRecusa(caminhos: readonly string[], criadaEm: number): string | null {
  const colecao = caminhos
    .map(caminho => lugarDaColecao(colecaoDoDocumento(caminho)))
    .find(lugar => lugar.ambiente && ehAuditada(lugar.colecao, null, 'alteracao'))?.colecao
  if (!colecao) return null
  const nome = nomeDoTipo(colecao)
  return `${nome.charAt(0).toUpperCase()}${nome.slice(1)} de ${dataHoraBrAs(criadaEm)}`
}

/**
 * Depois de uma recarga ninguém mais espera pela resposta das gravações que o aparelho guardou: a recusa delas só chega
 * à pessoa por aqui.
 */
export const ouvirRecusasGuardadas = (): (() => void) =>
  nuvemAtual().aoRecusarGuardada(({ caminhos, criadaEm, erro }) => {
    const rotulo = rotuloDaRecusa(caminhos, criadaEm)
    if (rotulo) recusarPendencia(registrarPendencia(rotulo), erro.message)
  })
