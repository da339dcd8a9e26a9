import { gravarDocumento } from '../../../nuvem/cliente/banco'
import { novoDocumento } from '../leituras/referencias'
import type { AcaoDaTrilha, RegistroDeAuditoria } from './mudanca'
import { type AcaoManual, montarRegistroDeAuditoria, registroManualDeAuditoria } from './registro'

/** Ninguém espera pela trilha, e ela nunca faz falhar a gravação que a causou. */
async function guardar(montar: () => RegistroDeAuditoria | null): Promise<void> {
  try {
    const registro = montar()
    if (registro) await gravarDocumento(novoDocumento('logs'), { ...registro })
  } catch (erro) {
    console.warn('[trilha] entrada não gravada', erro)
  }
}

export function registrarNaTrilha(
  acao: AcaoDaTrilha,
  colecao: string,
  docId: string,
  antes: object | null,
  depois: object | null,
): void {
  void guardar(() => montarRegistroDeAuditoria(acao, colecao, docId, antes, depois))
}

export function registrarAcaoNaTrilha(acaoManual: AcaoManual): void {
  void guardar(() => registroManualDeAuditoria(acaoManual))
}
