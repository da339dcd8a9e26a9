import { bancoDeDados, documentoPorCaminho } from '@nuvem/cliente/banco'
import type { ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import { classeDoErro } from '@/sessao/erros/classes'
import { temServidor } from '../offline/useTemServidor'
import {
  type CorpoDoLote,
  corpoDoLote,
  devolverAoLote,
  type Lote,
  loteVazio,
  USO_DA_PLATAFORMA,
  USO_SEM_AMBIENTE,
} from './lote'

/** A conta que está usando a página. */
export interface QuemUsa {
  uid: string
  email: string | null
  orgId: string
  anonimo: boolean
  aparelho: boolean
  portal: boolean
  /** Equipe da plataforma: o que ela usa, em qualquer ambiente, não é conta do cliente. */
  equipe: boolean
}

export interface ChavesDoLote {
  orgId: string
  dia: string
  mes: string
  shard: number
}

export interface LigacoesDaMedicao {
  gravar: (referencia: ReferenciaDoDocumento, chaves: ChavesDoLote, corpo: CorpoDoLote) => Promise<void>
  /** Falha enquanto não se sabe quem é. */
  usuario: () => QuemUsa | null
}

let ligacoes: LigacoesDaMedicao | null = null
export const ligarMedicao = (novas: LigacoesDaMedicao | null): void => {
  ligacoes = novas
}

export const COLECAO_DO_USO = 'uso_dados'

// As pessoas de um ambiente se espalham por alguns documentos: todas no mesmo, uma esperaria a outra gravar.
const PARTES = 8
const parteDe = (uid: string): number => [...uid].reduce((soma, letra) => soma + letra.charCodeAt(0), 0) % PARTES

const avisados = new Set<string>()
function avisarUmaVez(texto: string, erro: unknown): void {
  if (avisados.has(texto)) return
  avisados.add(texto)
  console.warn(texto, erro)
}

const naoConta = ({ anonimo, aparelho, portal }: QuemUsa): boolean => portal || (anonimo && !aparelho)

const recusouOConteudo = (erro: unknown): boolean =>
  ['permission-denied', 'invalid-argument', 'resource-exhausted'].includes(classeDoErro(erro))

/** Envia o que foi contado. Medir nunca atrapalha quem está trabalhando: o que falha só vai para o console. */
export async function enviarLote(lote: Lote, motivo: string): Promise<void> {
  if (!ligacoes || loteVazio(lote)) return
  // Na fila das gravações, passaria por registro que a pessoa ainda tem por enviar.
  if (!temServidor()) return devolverAoLote(lote)
  const { gravar, usuario } = ligacoes
  let quem: QuemUsa | null
  try {
    quem = usuario()
  } catch (erro) {
    devolverAoLote(lote)
    avisarUmaVez('[medição] sem usuário agora; o lote espera o próximo envio', erro)
    return
  }
  if (!quem || naoConta(quem)) return

  const { dia } = lote
  const orgId = quem.equipe ? USO_DA_PLATAFORMA : quem.orgId || USO_SEM_AMBIENTE
  const chaves: ChavesDoLote = { orgId, dia, mes: dia.slice(0, 7), shard: parteDe(quem.uid) }
  try {
    const ref = documentoPorCaminho(bancoDeDados, COLECAO_DO_USO, `${orgId}_${dia}_${chaves.shard}`)
    try {
      await gravar(ref, chaves, corpoDoLote(lote))
    } catch (erro) {
      if (!recusouOConteudo(erro)) throw erro
      await gravar(ref, chaves, corpoDoLote(lote, false)).catch(recusa =>
        avisarUmaVez('[medição] o banco recusou o contador deste ambiente — a medição segue sem gravar', recusa),
      )
    }
  } catch (erro) {
    console.warn(`[medição] lote (${motivo}) não gravado`, erro)
  }
}
