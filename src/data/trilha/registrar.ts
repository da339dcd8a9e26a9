import { bancoDeDados, novoLote } from '../../../nuvem/cliente/banco'
import { novoDocumento } from '../leituras/referencias'
import type { AcaoDaTrilha, RegistroDeAuditoria } from './mudanca'
import { type AcaoManual, montarRegistroDeAuditoria, registroManualDeAuditoria } from './registro'

/** Ninguém espera pela trilha, e ela nunca faz falhar a gravação que a causou. */
async function guardar(montar: () => (RegistroDeAuditoria | null)[]): Promise<void> {
  try {
    const registros = montar().filter(registro => !!registro)
    if (!registros.length) return
    const lote = novoLote(bancoDeDados)
    for (const registro of registros) lote.criar(novoDocumento('logs'), { ...registro })
    await lote.confirmar()
  } catch (erro) {
    console.warn('[trilha] entrada não gravada', erro)
  }
}

export type GravacaoFeita = [
  acao: AcaoDaTrilha,
  colecao: string,
  docId: string,
  antes: object | null,
  depois: object | null,
]

export function registrarNaTrilha(...feita: GravacaoFeita): void {
  registrarTodasNaTrilha([feita])
}

/** As entradas de uma gravação em lote vão juntas: centenas delas não fazem centenas de viagens ao servidor. */
export function registrarTodasNaTrilha(feitas: readonly GravacaoFeita[]): void {
  void guardar(() => feitas.map(feita => montarRegistroDeAuditoria(...feita)))
}

export function registrarAcaoNaTrilha(acaoManual: AcaoManual): void {
  void guardar(() => [registroManualDeAuditoria(acaoManual)])
}
