/*
 * Closes and reopens a financial month on the server, and builds the accountant's zip in the
 * browser. Closing comes first and the download second, so the package can state the month as
 * closed. The package can also be downloaded on its own.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { nomeSeguroDeArquivo } from '@/data/arquivos/nomes'
import { mesBr } from '@/data/calendario/textos'
import { baixar } from '@/data/pdf/entrega'
import type { Notificar } from '@/data/ui/avisos/toasts'
import {
  montarPacoteDoContador,
  type PacoteDoContador,
  type PedidoDoPacote,
  zipDoPacote,
} from './pacote/pacoteDoContador'

const fecharMesFinanceiro = noServidor<typeof import('./servidor/fecharMesFinanceiro.funcao')>('fecharMesFinanceiro')

export const reabrirMesFinanceiro =
  noServidor<typeof import('./servidor/reabrirMesFinanceiro.funcao')>('reabrirMesFinanceiro')

export function baixarPacoteDoContador(pacote: PacoteDoContador): void {
  // Without a company name the empty piece is dropped, leaving no double underscore.
  const nome = ['Pacote_do_contador', pacote.empresaNome, pacote.competencia].filter(Boolean).join('_')
  baixar(zipDoPacote(pacote), nomeSeguroDeArquivo(`${nome}.zip`), 'application/zip')
}

/** O mês fechado não se desfaz porque o pacote não baixou: isso avisa à parte. */
export async function fecharEBaixar(pedido: PedidoDoPacote, notify: Notificar): Promise<string> {
  const mes = pedido.competencia
  // Outside the try on purpose: if the server refuses, the error reaches the caller and no package
  // is built.
  await fecharMesFinanceiro({ mes })
  try {
    baixarPacoteDoContador(montarPacoteDoContador({ ...pedido, fechadoAte: mes }))
    return `${mesBr(mes)} fechado. Lançamentos dessa competência não mudam mais.`
  } catch {
    notify(`${mesBr(mes)} foi fechado, mas o pacote do contador não baixou. Tente em "Baixar o pacote".`, 'error')
  }
  // An empty text means there is no success to announce, as the error notice has already been
  // given.
  return ''
}
