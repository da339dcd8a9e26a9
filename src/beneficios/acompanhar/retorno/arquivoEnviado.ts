import { soDigitos } from '@/data/texto/basico'
import { sha256Hex } from '@/data/texto/sha256'
import { diaEHoraLocal } from '../../operadoras/arquivoDaOperadora'
import { aPartirDasPessoas } from '../../operadoras/vr/gerarArquivo'
import { arquivoEmVigor } from '../../pedidos/estados'
import type { ArquivoDoPedido, CabecalhoDoPedido } from '../../pedidos/tipos'
import type { RetornoDaVr } from './retornoDaVr'

/** O último gerado antes de a VR responder: o que se gerou depois, já corrigido, tem outras linhas. */
function arquivoRespondido(pedido: CabecalhoDoPedido, tradutorId: string, { data, hora }: RetornoDaVr) {
  const respondidoEm = data && data + (soDigitos(hora) || '235959')
  return arquivoEmVigor(pedido, tradutorId, ({ em }) => {
    const gerado = diaEHoraLocal(em)
    return !respondidoEm || gerado.dia + gerado.hora <= respondidoEm
  })
}

interface Enviado {
  pedido: CabecalhoDoPedido
  tradutorId: string
  retorno: RetornoDaVr
  /** O arquivo que os dados de hoje dariam naquela hora. */
  refazer: (registrado: ArquivoDoPedido) => string | undefined
}

/** O arquivo enviado, com cada pessoa na linha em que foi; nulo quando não se sabe em qual. */
export async function arquivoEnviado({ pedido, tradutorId, retorno, refazer }: Enviado): Promise<string | null> {
  const registrado = arquivoRespondido(pedido, tradutorId, retorno)
  const refeito = registrado && refazer(registrado)
  if (!refeito) return null
  const { linhaDaPrimeiraPessoa: primeira, hash } = registrado
  if (primeira) return '\n'.repeat(primeira - 1) + aPartirDasPessoas(refeito).pessoas
  return (await sha256Hex(refeito)) === hash ? refeito : null
}
