/**
 * Decides whether money may pass between two accounts of possibly different companies in the
 * group, and builds the sentences that explain the decision. The caller gives both ends, the
 * policy and whether the person confirmed; one verdict comes back with either a mark holding both
 * company ids or a refusal text, and with neither when the companies match or one is unknown.
 * Nothing is read or stored here, so the caller has to keep the mark and show the text.
 */
export type PoliticaEntreEmpresas = 'confirmar' | 'bloquear'

export type RespostaEntreEmpresas = 'mesma-empresa' | 'bloqueado' | 'confirmar'

export interface MarcaEntreEmpresas {
  entreEmpresas: true
  empresaDeId: string
  empresaParaId: string
}

export const ONDE_LIBERAR_ENTRE_EMPRESAS = 'Administração → Empresas do Grupo → Transferência entre empresas'

interface Ponta {
  apelido?: string
  empresaId?: string | null
}

interface Pedido {
  origem: Ponta
  destino: Ponta
  politica?: PoliticaEntreEmpresas
  confirmou?: boolean
  apelidoDe?: string
  apelidoPara?: string
  /**
   * Lifts the block for a transfer already on record, but the confirmation is still required.
   */
  ligandoExistente?: boolean
}

export interface VeredictoDaTransferencia {
  ok: boolean
  resposta: RespostaEntreEmpresas
  marca: MarcaEntreEmpresas | null
  recusa: string | null
  semEmpresa: boolean
}

/** Dinheiro que passa da conta de uma empresa do grupo para a de outra é um empréstimo entre as duas. */
export function veredictoDaTransferencia(pedido: Pedido): VeredictoDaTransferencia {
  const { origem, destino, apelidoDe = origem.apelido, apelidoPara = destino.apelido } = pedido
  const empresaDeId = origem.empresaId?.trim()
  const empresaParaId = destino.empresaId?.trim()
  // Starting point for each verdict below; a blank company id trims to nothing and counts as
  // missing.
  const aceito = { ok: true, marca: null, recusa: null, semEmpresa: !empresaDeId || !empresaParaId }
  // An unknown company is accepted as an internal transfer, and only semEmpresa tells it from a
  // real match.
  if (!empresaDeId || !empresaParaId || empresaDeId === empresaParaId) return { ...aceito, resposta: 'mesma-empresa' }

  // An absent policy asks for confirmation.
  const resposta = pedido.politica === 'bloquear' ? 'bloqueado' : 'confirmar'
  const recusar = (saida: string): VeredictoDaTransferencia => ({
    ...aceito,
    ok: false,
    resposta,
    recusa: `"${apelidoDe}" e "${apelidoPara}" são de empresas diferentes: ${saida}`,
  })
  // A transferência que já foi registrada aconteceu: bloquear só deixaria o outro extrato sem fechar.
  if (resposta === 'bloqueado' && !pedido.ligandoExistente)
    return recusar(
      `este ambiente bloqueia o empréstimo entre elas. Um administrador libera em ${ONDE_LIBERAR_ENTRE_EMPRESAS}.`,
    )
  if (!pedido.confirmou) return recusar('marque "Entendi" para registrar o empréstimo entre elas.')
  // With ligandoExistente under a blocking policy, ok is true while resposta still reads
  // 'bloqueado', so acceptance is judged by ok.
  return { ...aceito, resposta, marca: { entreEmpresas: true, empresaDeId, empresaParaId } }
}

export const textoDasContasSemEmpresa = (apelidos: readonly string[]): string =>
  `${apelidos.map(apelido => `"${apelido}"`).join(' e ')} ${apelidos.length > 1 ? 'estão' : 'está'} sem empresa: vale como transferência dentro da mesma empresa. Informe a empresa em Contas & Saldos.`
