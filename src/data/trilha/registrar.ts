import { bancoDeDados, type Lote, novoLote } from '@nuvem/cliente/banco'
import type { Transacao } from '@nuvem/cliente/transacao'
import { novoDocumento } from '../leituras/referencias'
import type { RegistroDeAuditoria } from './mudanca'
import { type AcaoManual, type Feita, montarRegistroDeAuditoria, registroManualDeAuditoria } from './registro'

const avisar = (erro: unknown) => console.warn('[trilha] entrada não gravada', erro)

/** A trilha nunca faz falhar o que conta. */
function seDer(montar: () => RegistroDeAuditoria | null): RegistroDeAuditoria | null {
  try {
    return montar()
  } catch (erro) {
    avisar(erro)
    return null
  }
}

/**
 * Quem conta à sua maneira o que uma gravação faz põe a entrada nela: o servidor, que contaria cada registro que ela muda,
 * já não diz nada dos dessa coleção, nem dos que se contam com eles (`contaSeEm`).
 */
export function contarNaGravacao(gravacao: Lote | Transacao, ...feitas: Feita[]): void {
  for (const feita of feitas) {
    const registro = seDer(() => montarRegistroDeAuditoria(feita))
    if (!registro) continue
    const [ref, dados] = [novoDocumento('logs'), { ...registro }]
    if ('criar' in gravacao) gravacao.criar(ref, dados)
    else gravacao.set(ref, dados)
  }
}

/** Ninguém espera por ela. */
function gravarEntrada(montar: () => RegistroDeAuditoria | null): void {
  const registro = seDer(montar)
  if (registro)
    novoLote(bancoDeDados)
      .criar(novoDocumento('logs'), { ...registro })
      .confirmar()
      .catch(avisar)
}

/** A entrada do que uma função do servidor fez a pedido da página, sem o contar. */
export const registrarNaTrilha = (feita: Feita): void => gravarEntrada(() => montarRegistroDeAuditoria(feita))

export const registrarAcaoNaTrilha = (acaoManual: AcaoManual): void =>
  gravarEntrada(() => registroManualDeAuditoria(acaoManual))
