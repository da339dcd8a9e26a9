import { bancoDeDados, type Lote, novoLote } from '@nuvem/cliente/banco'
import { novoDocumento } from '../leituras/referencias'
import type { AcaoDaTrilha, RegistroDeAuditoria } from './mudanca'
import { contadaPeloServidor } from './oQueSeConta'
import { type AcaoManual, montarRegistroDeAuditoria, registroManualDeAuditoria } from './registro'

export type GravacaoFeita = [
  acao: AcaoDaTrilha,
  colecao: string,
  docId: string,
  antes: object | null,
  depois: object | null,
]

const avisar = (erro: unknown) => console.warn('[trilha] entrada não gravada', erro)

/** A trilha nunca faz falhar a gravação que a causou: o que não se consegue contar fica sem entrada. */
function loteDaTrilha(montar: () => (RegistroDeAuditoria | null)[]): Lote | null {
  try {
    const registros = montar().filter(registro => !!registro)
    if (!registros.length) return null
    const lote = novoLote(bancoDeDados)
    for (const registro of registros) lote.criar(novoDocumento('logs'), { ...registro })
    return lote
  } catch (erro) {
    avisar(erro)
    return null
  }
}

const contar = (...feita: GravacaoFeita): RegistroDeAuditoria | null =>
  contadaPeloServidor(feita[1]) ? null : montarRegistroDeAuditoria(...feita)

/**
 * Grava o lote, e a trilha vai atrás dele: feita sem sinal, chega com ele mesmo que a página seja reaberta; recusado
 * ele, ninguém lê que aconteceu.
 */
export async function confirmarComTrilha(lote: Lote, ...feitas: GravacaoFeita[]): Promise<void> {
  const trilha = loteDaTrilha(() => feitas.map(feita => contar(...feita)))
  if (trilha) lote.seguidoDe(trilha)
  await lote.confirmar()
}

/** A entrada do que já foi gravado por outro caminho, como uma transação. Ninguém espera por ela. */
export function registrarNaTrilha(...feita: GravacaoFeita): void {
  void loteDaTrilha(() => [contar(...feita)])
    ?.confirmar()
    .catch(avisar)
}

export function registrarAcaoNaTrilha(acaoManual: AcaoManual): void {
  void loteDaTrilha(() => [registroManualDeAuditoria(acaoManual)])
    ?.confirmar()
    .catch(avisar)
}
