/*
 * Decides how a bank statement line becomes a transfer between two accounts, and returns a plan
 * without writing anything. The sign of the line says which end this account is, the checks refuse
 * what can't go ahead, and the plan then either links the line to an existing transfer or creates
 * a new one. The caller supplies the record to be linked, the time and the id generator.
 */
import { podeMexerNaCompetencia } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { RecusaDaConciliacao, recusarSe } from '../conciliacao/casar/recusa'
import { type PoliticaEntreEmpresas, veredictoDaTransferencia } from '../entreEmpresas/veredictoDaTransferencia'
import { pontasDaTransferencia, type Transferencia } from './tipos'

type Ponta = 'de' | 'para'

interface Pedido {
  contaId: string
  contaApelido: string
  contaEmpresaId?: string | null
  transacao: { fitid: string; data: Dia; valorCentavos: number }
  outraConta: { id: string; apelido: string; empresaId?: string | null } | null | undefined
  ligarEm?: { id: string; ponta: Ponta } | null
  /** A transferência de `ligarEm`, relida na transação. */
  registroLigado?: Transferencia | null
  confirmouEntreEmpresas?: boolean
  politica?: PoliticaEntreEmpresas
  fechadoAte?: string | null
  ator: { nome: string }
  em: string
  novoId: () => string
}

/**
 * One of the two lists holds a single item and the other is empty: `escritas` when linking,
 * `criar` when the transfer is new.
 */
export interface PlanoDaTransferencia {
  escritas: { colecao: 'transferencias'; id: string; patch: Partial<Transferencia> }[]
  criar: { colecao: 'transferencias'; id: string; dados: Omit<Transferencia, 'id'> }[]
  id: string
  criada: boolean
  ponta: Ponta
  motivo: string
  entreEmpresas: boolean
}

const CAMPO_DA_PONTA = { de: 'conciliacaoDe', para: 'conciliacaoPara' } as const

type Movimento = Pick<Transferencia, 'deContaId' | 'paraContaId' | 'valorCentavos'>

/**
 * Returns the reason for refusing, or null when the line can be linked. Accounts and amount must
 * be identical, without tolerance: a line of 500.00 doesn't link to a transfer of 499.99. Last,
 * the end on this side must still be free.
 */
function recusaDaLigacao(registro: Pedido['registroLigado'], daLinha: Movimento, ponta: Ponta): string | null {
  if (!registro) return 'A transferência que ia ser ligada não existe mais — a tela foi atualizada.'
  if (registro.canceladaEm) return 'Aquela transferência foi desfeita — registre esta como nova.'
  if ((['deContaId', 'paraContaId', 'valorCentavos'] as const).some(campo => registro[campo] !== daLinha[campo]))
    return 'A transferência já lançada não bate com esta linha (contas ou valor) — registre como nova.'
  return registro[CAMPO_DA_PONTA[ponta]] ? 'Esta ponta da transferência já está ligada a outra linha do extrato.' : null
}

/** Uma linha do extrato vira uma transferência nova, ou se liga à que a outra conta já registrou. */
export function transferenciaDaLinha(pedido: Pedido): PlanoDaTransferencia {
  const { transacao, outraConta, ligarEm, fechadoAte, politica, ator } = pedido
  // The amount is stored positive, as the direction is in the two accounts. `|| 0` turns NaN into
  // zero, which is refused below.
  const valorCentavos = Math.round(Math.abs(transacao.valorCentavos)) || 0
  // The direct `throw` also lets TypeScript treat `outraConta` as present from here on.
  if (!outraConta || outraConta.id === pedido.contaId)
    throw new RecusaDaConciliacao('Escolha a OUTRA conta (origem e destino não podem ser a mesma).')
  recusarSe(!valorCentavos && 'Esta linha não tem valor para transferir.')
  recusarSe(podeMexerNaCompetencia({ competencia: transacao.data, fechadoAte, acao: 'criar' }).motivo)

  // Money that left makes this account the origin: -50.00 gives 'de', with the other account as
  // destination, and +50.00 gives 'para', with the two swapped.
  const ponta = transacao.valorCentavos < 0 ? 'de' : 'para'
  const esta = { id: pedido.contaId, apelido: pedido.contaApelido, empresaId: pedido.contaEmpresaId }
  const [origem, destino] = ponta === 'de' ? [esta, outraConta] : [outraConta, esta]
  const confirmou = pedido.confirmouEntreEmpresas
  const { recusa, marca } = veredictoDaTransferencia({
    origem,
    destino,
    politica,
    confirmou,
    ligandoExistente: !!ligarEm,
  })
  recusarSe(recusa)

  const movimento = { ...pontasDaTransferencia(origem, destino), valorCentavos }
  // Just this account's end is stamped. The other end has its own field, so linking the second
  // statement doesn't erase what the first one left.
  const patch = { [CAMPO_DA_PONTA[ponta]]: { fitid: transacao.fitid, em: transacao.data, por: ator.nome }, ...marca }
  const motivo = `${marca ? 'Empréstimo entre empresas do grupo' : 'Transferência'} ${ponta === 'de' ? 'para' : 'de'} ${outraConta.apelido}`
  // `novoId` is called just for a new transfer; a link keeps the id of the existing one.
  const id = ligarEm?.id ?? pedido.novoId()
  const plano: PlanoDaTransferencia = {
    escritas: [],
    criar: [],
    id,
    criada: !ligarEm,
    ponta,
    motivo,
    entreEmpresas: !!marca,
  }
  if (ligarEm) {
    recusarSe(recusaDaLigacao(pedido.registroLigado, movimento, ponta))
    return {
      ...plano,
      escritas: [{ colecao: 'transferencias', id, patch }],
      motivo: `${motivo} (ligada à já lançada pelo outro extrato)`,
    }
  }
  // `em` is the day of the bank line, while `criadoEm` is the moment of the request. The opposite
  // end stays without a stamp, free for the other account's statement to link to it later.
  const dados: Omit<Transferencia, 'id'> = {
    ...movimento,
    ...patch,
    em: transacao.data,
    descricao: `${origem.apelido} → ${destino.apelido}`,
    origem: 'conciliacao',
    criadoPor: ator.nome,
    criadoEm: pedido.em,
    criadaPeloFitid: transacao.fitid,
    criadaNaConta: esta.id,
  }
  return { ...plano, criar: [{ colecao: 'transferencias', id, dados }] }
}
